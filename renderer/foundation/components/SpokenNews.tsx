import { useEffect, useState } from 'react'
import { useIsTold } from '../useIsTold'
import { News } from './News'

/** Tells people who listen, once, what others see for themselves. */
export function SpokenNews({ text }: { text: string | undefined }) {
  const [spoken, setSpoken] = useState<string>()
  const isTold = useIsTold(spoken)
  // When a page comes back that was held, only what changes in it afterwards is spoken.
  useEffect(() => {
    const timer = setTimeout(() => setSpoken(text), 100)
    return () => clearTimeout(timer)
  }, [text])
  return <News>{spoken && !isTold && <span className="unseen">{spoken}</span>}</News>
}
