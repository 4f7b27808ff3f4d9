/*
 * Fetches and plays recordings in turn and reports which segment is current. Each sequence has its
 * own AbortController, and the ref holds the latest. A sequence checks its signal after each wait,
 * so one that was stopped or replaced leaves the state of its successor alone.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import type { StandupTranscript } from '../../../shared/standups/transcripts'
import { playAsset } from '../runner/playAsset'

/** Plays the recordings of segments one after the other. Lost or broken recordings are skipped. */
export function useReplay() {
  const [playingId, setPlayingId] = useState<string>()
  const [isPlayingAll, setPlayingAll] = useState(false)
  const sequence = useRef<AbortController>(undefined)

  const replay = useMemo(() => {
    function stop() {
      sequence.current?.abort()
      setPlayingId(undefined)
      setPlayingAll(false)
    }

    async function play(segments: readonly StandupTranscript[]) {
      stop()
      const wanted = new AbortController()
      sequence.current = wanted
      for (const { id } of segments) {
        const recording = await window.quartzMill.getTranscriptAudio(id).catch(() => undefined)
        if (wanted.signal.aborted) return
        setPlayingId(id)
        await playAsset(recording?.dataUrl, wanted.signal)
        if (wanted.signal.aborted) return
      }
      stop()
    }

    function playAll(segments: readonly StandupTranscript[]) {
      // play runs synchronously up to its first wait and calls stop, which resets isPlayingAll.
      // The flag must therefore be set afterwards.
      void play(segments)
      setPlayingAll(true)
    }
    return { play, playAll, stop }
  }, [])

  useEffect(() => () => sequence.current?.abort(), [])
  return { playingId, isPlayingAll, ...replay }
}
