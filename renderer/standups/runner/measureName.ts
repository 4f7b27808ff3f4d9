import type { CSSProperties } from 'react'

/** Tells the style sheet the length of a name and of its longest word, so that names are as large as they fit. */
export function measureName(name: string): CSSProperties {
  const longestWord = Math.max(...name.split(/[\s-]+/).map(word => word.length))
  return { '--letters': name.length, '--longest-word': longestWord } as CSSProperties
}
