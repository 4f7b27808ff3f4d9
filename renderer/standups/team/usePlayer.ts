/*
 * Tracks the sound that plays by its key and gives it an abort controller of its own, so that
 * starting another sound or unmounting ends it.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { playAsset } from '../runner/playAsset'

/** Plays one sound at a time. Playing another one stops it. */
export function usePlayer() {
  const [playing, setPlaying] = useState<string>()
  const current = useRef<AbortController>(undefined)

  const player = useMemo(() => {
    function stop() {
      current.current?.abort()
      setPlaying(undefined)
    }

    async function play(key: string, url: string) {
      stop()
      const wanted = new AbortController()
      current.current = wanted
      setPlaying(key)
      await playAsset(url, wanted.signal)
      // A replaced sound is aborted by now, and its late end must not clear the newer key.
      if (!wanted.signal.aborted) stop()
    }
    return { play, stop }
  }, [])

  useEffect(() => () => current.current?.abort(), [])
  return { playing, ...player }
}
