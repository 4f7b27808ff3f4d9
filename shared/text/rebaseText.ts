import { diffLines } from './diffLines'
import { isBlank, isClosingFence, isFence, splitLines } from './markdownLines'
import { parseMarkdownBlocks } from './parseMarkdownBlocks'

export interface RebasedText {
  text: string
  /** Both sides changed the same block, which then stands there twice: first as it is now, then as it was typed. */
  isConflicting: boolean
}

/**
 * Brings a text that somebody changes up to date when the text that it began from was changed elsewhere. Blocks that
 * the writer left as they were follow the newest text; the others stay as typed. With `typedWins`, what was typed
 * stands alone even where both changed the same block. What was deleted here and changed there stays.
 */
export function rebaseText(
  began: string,
  typed: string,
  newest: string,
  { typedWins = false } = {},
): RebasedText {
  if (newest === began) return { text: typed, isConflicting: false }
  if (typed === began || readAlike(newest, typed)) return { text: newest, isConflicting: false }
  const blocks = splitBlocks(began)
  const newestBlocks = splitBlocks(newest)
  const own = followBlocks(blocks, splitBlocks(typed))
  const others = followBlocks(blocks, newestBlocks)
  // A change that both sides have made counts once: one that is sent again may have arrived the first time.
  const arrived = new Set(newestBlocks.filter(block => !blocks.includes(block)).flatMap(formsOf))
  const isMissing = (block: string) => !formsOf(block).every(form => arrived.has(form))
  const written: string[] = []
  let isConflicting = false
  for (let place = 0; place <= blocks.length; place += 1) {
    written.push(...others.before[place]!, ...own.before[place]!.filter(isMissing))
    const block = blocks[place]
    if (block === undefined) break
    const [now, kept] = [others.became[place]!, own.became[place]!]
    const missing = kept.filter(isMissing)
    if (isOnly(kept, block) || (kept.length > 0 && missing.length === 0)) written.push(...now)
    else if ((typedWins && kept.length > 0) || isOnly(now, block)) written.push(...missing)
    else {
      written.push(...now, ...missing)
      isConflicting ||= now.length > 0 || missing.length > 0
    }
  }
  return { text: written.join('\n\n'), isConflicting }
}

function isOnly(blocks: readonly string[], block: string): boolean {
  return blocks.length === 1 && blocks[0] === block
}

/** Whether two texts say the same: Jira gives them back with other marks before items, and more empty lines. */
function readAlike(one: string, other: string): boolean {
  return formsOf(one).join() === formsOf(other).join()
}

/** What the text's blocks say, however they are written. */
function formsOf(text: string): string[] {
  return parseMarkdownBlocks(text.trimEnd()).map(block => JSON.stringify(block))
}

/** Cuts a text at its empty lines, except for those within code. */
function splitBlocks(text: string): string[] {
  const blocks: string[][] = [[]]
  let fence: string | undefined
  for (const line of splitLines(text)) {
    if (fence === undefined && isBlank(line)) {
      blocks.push([])
      continue
    }
    blocks.at(-1)!.push(line)
    if (fence === undefined) fence = isFence(line) ? line : undefined
    else if (isClosingFence(line, fence)) fence = undefined
  }
  return blocks.filter(({ length }) => length > 0).map(lines => lines.join('\n'))
}

interface Followed {
  /** What each block became: itself, others or nothing. */
  became: string[][]
  /** What came in before each block, and at last behind all of them. */
  before: string[][]
}

function followBlocks(blocks: readonly string[], changed: readonly string[]): Followed {
  const became: string[][] = blocks.map(() => [])
  const before: string[][] = [...blocks, ''].map(() => [])
  let at = 0
  let removed: number[] = []
  for (const { type, text } of diffLines(blocks, changed)) {
    if (type === 'removed') {
      removed.push(at++)
    } else if (type === 'same') {
      became[at++]!.push(text)
      removed = []
    } else if (removed.length > 0) {
      // New blocks take the places of the removed ones in turn. The last place takes all that are left.
      became[removed.length > 1 ? removed.shift()! : removed[0]!]!.push(text)
    } else {
      before[at]!.push(text)
    }
  }
  return { became, before }
}
