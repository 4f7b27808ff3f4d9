import { type AdfMark, type AdfNode, childNodes, type ForeignNode, isRecord } from './adf'
import { adfNodeToMarkdown } from './adfToMarkdown'
import { targetOf } from './markedText'

/** Where a block may stand. */
export type Place = 'page' | 'panel' | 'quote' | 'item' | 'cell'

const INLINE = ['mention', 'emoji', 'status', 'date', 'inlineCard', 'mediaInline']

/** The places in which Jira takes each of these blocks. It refuses them anywhere else. */
const BLOCKS: Record<string, readonly Place[]> = {
  mediaSingle: ['page', 'panel', 'quote', 'item', 'cell'],
  mediaGroup: ['page', 'panel', 'quote', 'cell'],
  blockCard: ['page', 'panel', 'cell'],
  embedCard: ['page', 'cell'],
}

/**
 * The nodes of an earlier document that markdown only names: people, pictures, dates and the like. Whoever writes the
 * text anew finds them here by these names. Each node is given out once, and of several with one name the first comes
 * first.
 */
export class NamedNodes {
  private readonly inline = new Map<string, AdfNode[]>()
  private readonly blocks = new Map<string, AdfNode[]>()
  private readonly links = new Map<string, AdfMark>()

  constructor(replaced: readonly ForeignNode[] = []) {
    for (const node of replaced) this.collect(node)
  }

  private collect(node: ForeignNode): void {
    const isBlock = String(node.type) in BLOCKS
    if (isBlock || INLINE.includes(String(node.type))) {
      const names = isBlock ? this.blocks : this.inline
      const name = adfNodeToMarkdown(isBlock ? node : { type: 'paragraph', content: [node] })
      const known = names.get(name)
      if (known) known.push(node as AdfNode)
      else if (name) names.set(name, [node as AdfNode])
      return
    }
    for (const mark of Array.isArray(node.marks) ? node.marks.filter(isRecord) : []) {
      const target = targetOf(mark)
      if (target) this.links.set(target, mark as AdfMark)
    }
    for (const child of childNodes(node)) this.collect(child)
  }

  /** The mark of an earlier link to the same target. */
  link(target: string): AdfMark | undefined {
    return this.links.get(target)
  }

  /** Cuts a text into pieces, and puts a node in place of each one that only names it. */
  cutInline(text: string): (string | AdfNode)[] {
    return cut(text, this.inline)
  }

  /** Does the same with the nodes that can't stand in a line, as far as Jira takes them in this place. */
  cutBlocks(text: string, place: Place): (string | AdfNode)[] {
    // An address names a card only where it stands alone. Within a line, it is an address.
    const isMeant = ({ type }: AdfNode, name: string) =>
      BLOCKS[type]!.includes(place) && (type.startsWith('media') || name === text.trim())
    return cut(text, this.blocks, isMeant)
  }
}

function cut(
  text: string,
  names: ReadonlyMap<string, AdfNode[]>,
  isMeant: (node: AdfNode, name: string) => boolean = () => true,
): (string | AdfNode)[] {
  if (names.size === 0) return [text]
  const pieces: (string | AdfNode)[] = []
  let end = 0
  for (const { index, 0: name } of text.matchAll(patternOf([...names.keys()]))) {
    const nodes = names.get(name)!
    const place = nodes.findIndex(node => isMeant(node, name))
    if (place < 0) continue
    if (index > end) pieces.push(text.slice(end, index))
    pieces.push(...nodes.splice(place, 1))
    end = index + name.length
  }
  return end < text.length || end === 0 ? [...pieces, text.slice(end)] : pieces
}

/** Finds the names as whole words: "@Miami" doesn't mean "@Mia", nor a longer number a date. */
function patternOf(names: readonly string[]): RegExp {
  const longestFirst = names.toSorted((one, other) => other.length - one.length)
  const written = longestFirst.map(name => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'))
  return new RegExp(
    `(?<![\\p{L}\\p{N}](?=[\\p{L}\\p{N}]))(?:${written.join('|')})(?!(?<=[\\p{L}\\p{N}])[\\p{L}\\p{N}])`,
    'gu',
  )
}
