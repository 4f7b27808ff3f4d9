import type { CSSProperties } from 'react'

/** Tells the style sheet how long a name and its longest word are: names are as large as they fit, and stay whole. */
export function measureName(name: string): CSSProperties {
  const longestWord = Math.max(...name.split(/[\s-]+/).map(word => word.length))
  return { '--letters': name.length, '--longest-word': longestWord } as CSSProperties
}
