import { useEffect, useMemo, useRef, useState } from 'react'
import { failureText } from '../../foundation/failureText'
import type { SystemAudioCapture } from './startSystemAudioCapture'
import { TranscribedTurn, type TurnOptions } from './TranscribedTurn'

export interface TranscriptionSessionState {
  status: 'idle' | 'starting' | 'active' | 'stopping' | 'error'
  /** The final texts so far. */
  liveText: string
  /** The newest words, which may still change. */
  partial: string
  /** Recording goes on after an error, since what is recorded may still be transcribed in the end. */
  isCapturing: boolean
  hasMic: boolean
  /** False where only the microphone can be recorded. */
  hasSystemSound: boolean
  error?: string
}

const IDLE: TranscriptionSessionState = {
  status: 'idle',
  liveText: '',
  partial: '',
  isCapturing: false,
  hasMic: false,
  hasSystemSound: true,
}

/** The state between two turns. What can be recorded is still known from the last one. */
const rest = ({ hasMic, hasSystemSound }: TranscriptionSessionState) => ({ ...IDLE, hasMic, hasSystemSound })

/**
 * Transcribes one turn after the other. The state is that of the newest turn. Earlier ones may still be transcribed,
 * and the promise that `stop` returned for them settles with their text.
 */
export function useTranscriptionSession() {
  const [state, setState] = useState(IDLE)
  const current = useRef<{ turn: TranscribedTurn; capture?: SystemAudioCapture }>(undefined)

  const session = useMemo(() => {
    let isMicEnabled = true
    let lastEnd: Promise<unknown> | undefined

    async function start(options: TurnOptions): Promise<void> {
      // A turn that nobody has stopped ends here, and its text isn't needed.
      void current.current?.turn.stop().catch(() => {})
      setState(state => ({ ...rest(state), status: 'starting' }))
      // Services listen to one turn at a time. The next one may begin while the text of the last one isn't there yet.
      const turn = new TranscribedTurn({ after: lastEnd, ...options }, ({ capture, delta }) => {
        if (current.current?.turn !== turn) return
        if (capture) {
          const { hasMic, hasSystemSound } = capture
          if (current.current.capture !== capture) {
            current.current.capture = capture
            capture.setMicEnabled(isMicEnabled)
            setState(state => ({ ...state, status: 'active', isCapturing: true }))
          }
          setState(state => ({ ...state, hasMic, hasSystemSound }))
        } else if (delta?.kind === 'error') {
          setState(state => ({ ...state, status: 'error', error: delta.text }))
        } else if (delta) {
          setState(state => ({
            ...state,
            liveText: turn.text,
            partial: delta.kind === 'partial' ? delta.text : '',
          }))
        }
      })
      lastEnd = turn.ended
      current.current = { turn }
      try {
        await turn.begun
      } catch (error) {
        // The recording may have begun all the same. It is transcribed when the turn is stopped.
        if (current.current?.turn === turn)
          setState(state => ({ ...state, status: 'error', error: failureText(error, 'Capture failed.') }))
        throw error
      }
    }

    async function stop(): Promise<string> {
      const stopped = current.current?.turn
      if (!stopped) return ''
      setState(state => ({ ...state, status: 'stopping', isCapturing: false }))
      let liveText = stopped.text
      try {
        liveText = await stopped.stop()
        return liveText
      } finally {
        if (current.current?.turn === stopped) {
          current.current = undefined
          setState(state => ({ ...rest(state), liveText }))
        }
      }
    }

    /** Holds for this turn and all later ones. */
    function setMicEnabled(isEnabled: boolean): void {
      isMicEnabled = isEnabled
      current.current?.capture?.setMicEnabled(isEnabled)
    }

    return { start, stop, setMicEnabled }
  }, [])

  useEffect(() => () => void current.current?.turn.stop().catch(() => {}), [])
  return { state, ...session }
}
