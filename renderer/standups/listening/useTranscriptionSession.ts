import { useEffect, useMemo, useRef, useState } from 'react'
import { failureText } from '../../foundation/failureText'
import type { SystemAudioCapture } from './startSystemAudioCapture'
import { TranscribedTurn, type TurnOptions } from './TranscribedTurn'

export interface TranscriptionSessionState {
  status: 'idle' | 'starting' | 'active' | 'stopping' | 'error'
  /** The final texts so far. */
  liveText: string
  partial: string
  /** Also after an error: what is heard may still be transcribed in the end. */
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

/**
 * Writes down what the meeting says, one turn at a time. The state is that of the newest turn; earlier ones may still
 * be on their way to their text, which `stop` gave a promise of.
 */
export function useTranscriptionSession() {
  const [state, setState] = useState(IDLE)
  const current = useRef<{ turn: TranscribedTurn; capture?: SystemAudioCapture }>(undefined)

  const session = useMemo(() => {
    let isMicEnabled = true
    let lastEnd: Promise<unknown> | undefined

    async function start(options: TurnOptions): Promise<void> {
      // Nobody waits for the text of a turn that was never stopped.
      void current.current?.turn.stop().catch(() => {})
      setState({ ...IDLE, status: 'starting' })
      // Services listen to one turn at a time, but needn't have written down the last one.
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
        // Somebody may be heard all the same, and transcribed in the end.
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
          setState({ ...IDLE, liveText })
        }
      }
    }

    /** For this turn and all later ones. */
    function setMicEnabled(isEnabled: boolean): void {
      isMicEnabled = isEnabled
      current.current?.capture?.setMicEnabled(isEnabled)
    }

    return { start, stop, setMicEnabled }
  }, [])

  useEffect(() => () => void current.current?.turn.stop().catch(() => {}), [])
  return { state, ...session }
}
