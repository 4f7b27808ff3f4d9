import type { ReactNode } from 'react'

/**
 * Cuts a text at the matches found in it into a list of pieces. A match that `draw` gives nothing for stays
 * part of the text around it. Keys are made of positions, so a text that grows keeps the pieces it has.
 */
export function replaceMatches(
  text: string,
  keyPrefix: string,
  matches: Iterable<RegExpExecArray>,
  draw: (match: RegExpExecArray, key: string) => ReactNode,
  drawRest: (text: string, keyPrefix: string) => ReactNode[] = rest => [rest],
): ReactNode[] {
  const pieces: ReactNode[] = []
  let end = 0
  const addRest = (until: number) => {
    pieces.push(...drawRest(text.slice(end, until), `${keyPrefix}-${end}`))
  }
  for (const match of matches) {
    const piece = draw(match, `${keyPrefix}-${match.index}`)
    if (piece === undefined) continue
    if (match.index > end) addRest(match.index)
    pieces.push(piece)
    end = match.index + match[0].length
  }
  if (end < text.length || text === '') addRest(text.length)
  return pieces
}
