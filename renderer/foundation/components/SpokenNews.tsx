import { useEffect, useState } from 'react'
import { useIsTold } from '../useIsTold'
import { News } from './News'

/** Tells people who listen, once, what others see for themselves. */
export function SpokenNews({ text }: { text: string | undefined }) {
  const [spoken, setSpoken] = useState<string>()
  const isTold = useIsTold(spoken)
  // The page may come back just now from a switch between workspaces. Only what changes after that is read out.
  useEffect(() => {
    const timer = setTimeout(() => setSpoken(text), 100)
    return () => clearTimeout(timer)
  }, [text])
  return <News>{spoken && !isTold && <span className="unseen">{spoken}</span>}</News>
}
