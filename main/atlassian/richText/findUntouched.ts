import { isBlank, isClosingFence, isFence } from '../../../shared/text/markdownLines'

/** A node whose text stands in the new lines from `start` up to `end`. */
export interface Untouched {
  node: number
  start: number
  end: number
}

/** Nodes that follow one another in the new lines, the last one first. */
interface Chain extends Untouched {
  before?: Chain
}

/**
 * Finds the nodes whose trimmed text still stands in the lines as whole lines between empty ones. Of all ways to match
 * them in their order, it takes one that finds the most.
 */
export function findUntouched(texts: readonly string[], lines: readonly string[]): Untouched[] {
  const starts = indexParagraphs(lines)
  // Holds for each length the chain that ends earliest, which leaves the most room for the nodes to come.
  const chains: Chain[] = []
  texts.forEach((text, node) => {
    const height = text.split('\n').length
    let length = chains.length
    // The places are tried from the last to the first, so that a node never follows itself.
    for (const start of placesOf(text, lines, starts).reverse()) {
      const end = start + height
      // The longer a chain, the later it ends.
      while (length > 0 && chains[length - 1]!.end > start) length -= 1
      const known = chains[length]
      if (!known || end < known.end) chains[length] = { node, start, end, before: chains[length - 1] }
    }
  })
  const untouched: Untouched[] = []
  for (let last = chains.at(-1); last; last = last.before) untouched.push(last)
  return withoutFenced(untouched.reverse(), lines)
}

/** Finds out where the paragraphs begin, by their trimmed texts. */
function indexParagraphs(lines: readonly string[]): Map<string, number[]> {
  const starts = new Map<string, number[]>()
  let start = 0
  for (let at = 0; at <= lines.length; at += 1) {
    if (at < lines.length && !isBlank(lines[at]!)) continue
    const text = lines.slice(start, at).join('\n').trim()
    const known = starts.get(text)
    if (known) known.push(start)
    else if (text) starts.set(text, [start])
    start = at + 1
  }
  return starts
}

/** The lines in which a node's text may begin. */
function placesOf(text: string, lines: readonly string[], starts: Map<string, number[]>): number[] {
  const own = text.split('\n')
  const firstEmpty = own.findIndex(isBlank)
  if (firstEmpty < 0) return [...(starts.get(text) ?? [])]
  const candidates = starts.get(own.slice(0, firstEmpty).join('\n').trim()) ?? []
  return candidates.filter(start => {
    const end = start + own.length
    return isBlank(lines[end] ?? '') && lines.slice(start, end).join('\n').trim() === text
  })
}

/** Leaves out what the user has put between fences: it has become code, although it reads as before. */
function withoutFenced(untouched: readonly Untouched[], lines: readonly string[]): Untouched[] {
  const isNew = (line: number) => !untouched.some(({ start, end }) => start <= line && line < end)
  const lastClosing = lines.findLastIndex((line, place) => isClosingFence(line, '```') && isNew(place))
  let at = 0
  let fence: string | undefined
  return untouched.filter(({ start, end }) => {
    for (; at < start; at += 1) {
      const line = lines[at]!
      if (fence === undefined) fence = isFence(line) ? line : undefined
      else if (isClosingFence(line, fence)) fence = undefined
    }
    if (fence !== undefined && start < lastClosing) return false
    fence = undefined
    at = end
    return true
  })
}
