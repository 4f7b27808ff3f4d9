import { diffLines } from '../../../shared/text/diffLines'
import type { AdfNode } from './adf'
import { adfNodeToMarkdown } from './adfToMarkdown'
import { editTexts } from './editTexts'

/**
 * Takes the former nodes in place of those new ones that read the same: of a table with a new row, the other rows stay
 * as they are. `parent` is the node that holds them all.
 */
export function keepUnchanged(
  parent: AdfNode,
  before: readonly AdfNode[],
  after: readonly AdfNode[],
): AdfNode[] {
  const read = (node: AdfNode) => adfNodeToMarkdown(holding(parent, withoutFiller(node)))
  const kept: AdfNode[] = []
  let removed: AdfNode[] = []
  let added: AdfNode[] = []
  const writeChanged = () => {
    const former = findFormer(parent, removed, added)
    kept.push(...added.flatMap(node => (former.has(node) ? change(parent, former.get(node)!, node) : [node])))
    removed = []
    added = []
  }
  let oldPlace = 0
  let newPlace = 0
  for (const { type } of diffLines(before.map(read), after.map(read))) {
    if (type === 'same') {
      writeChanged()
      kept.push(before[oldPlace]!)
    }
    if (type === 'removed') removed.push(before[oldPlace]!)
    if (type === 'added') added.push(after[newPlace]!)
    if (type !== 'added') oldPlace += 1
    if (type !== 'removed') newPlace += 1
  }
  writeChanged()
  return kept
}

/**
 * Finds the nodes that the new ones were made from. Blocks are known by their words, whatever is written or removed
 * beside them: no table takes another's looks, and no new sentence the colour of a removed one. Texts within a line, and
 * blocks that were written anew, are paired by their places, if there are as many as before.
 */
function findFormer(
  parent: AdfNode,
  removed: readonly AdfNode[],
  added: readonly AdfNode[],
): Map<AdfNode, AdfNode> {
  const readWords = (node: AdfNode) =>
    new Set(adfNodeToMarkdown(holding(parent, node)).match(/[\p{L}\p{N}]+/gu))
  const left = new Map(removed.map(node => [node, readWords(node)]))
  const former = new Map<AdfNode, AdfNode>()
  for (const node of added) {
    const alike = node.content && findAlike(left, node.type, readWords(node))
    if (!alike) continue
    former.set(node, alike)
    left.delete(alike)
  }
  if (removed.length !== added.length) return former
  for (const [place, node] of added.entries()) {
    const inPlace = removed[place]!
    if (!former.has(node) && left.has(inPlace)) former.set(node, inPlace)
  }
  return former
}

/** Finds the node of this type with most of the words, if these are more than half of what the shorter one says. */
function findAlike(
  nodes: ReadonlyMap<AdfNode, ReadonlySet<string>>,
  type: string,
  words: ReadonlySet<string>,
): AdfNode | undefined {
  let alike: AdfNode | undefined
  let most = 0
  for (const [node, own] of nodes) {
    if (node.type !== type) continue
    const inCommon = [...words].filter(word => own.has(word)).length
    if (inCommon <= most || inCommon * 2 <= Math.min(words.size, own.size)) continue
    alike = node
    most = inCommon
  }
  return alike
}

/** A copy of the parent with this node alone, since some nodes can only be read within their parent. */
function holding(parent: AdfNode, node: AdfNode): AdfNode {
  const isLine = parent.type === 'taskItem' || parent.type === 'decisionItem'
  return { ...(isLine ? { type: 'paragraph' } : parent), content: [node] }
}

/**
 * Leaves out the empty cells at the end of a row, but never leaves it fewer than `least` cells. Markdown fills up rows
 * with merged cells in this way, so that all are equally long.
 */
function withoutFiller(row: AdfNode, least = 0): AdfNode {
  if (row.type !== 'tableRow' || !row.content) return row
  const last = row.content.findLastIndex(cell => adfNodeToMarkdown(cell))
  return { ...row, content: row.content.slice(0, Math.max(least, last + 1)) }
}

/** Changes a node into what was written in its place, and keeps as much of it as possible. */
function change(parent: AdfNode, before: AdfNode, written: AdfNode): AdfNode[] {
  const after = withoutFiller(written, before.content?.length)
  const text = adfNodeToMarkdown(holding(parent, after))
  const [corrected] = editTexts([holding(parent, before)], text) ?? []
  if (corrected) return corrected.content!
  if (before.type !== after.type || !before.content || !after.content) return [after]
  const { localId } = before.attrs ?? {}
  const attrs = { ...before.attrs, ...after.attrs, ...(localId !== undefined && { localId }) }
  const content = keepUnchanged(after, before.content, after.content)
  return [{ ...before, ...(Object.keys(attrs).length > 0 && { attrs }), content }]
}
