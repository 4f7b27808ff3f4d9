import { diffLines } from '../../../shared/text/diffLines'
import type { AdfNode } from './adf'
import { adfNodeToMarkdown } from './adfToMarkdown'
import { editTexts } from './editTexts'

/**
 * The nodes of a text that was written anew, with all that reads as it did before taken from the former nodes: of a
 * table with a new row, the other rows stay as they are. `parent` is what holds both.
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
    const isPaired = removed.length === added.length
    kept.push(...added.flatMap((node, place) => (isPaired ? change(parent, removed[place]!, node) : [node])))
    removed = []
    added = []
  }
  let [old, next] = [0, 0]
  for (const { type } of diffLines(before.map(read), after.map(read))) {
    if (type === 'same') {
      writeChanged()
      kept.push(before[old]!)
    }
    if (type === 'removed') removed.push(before[old]!)
    if (type === 'added') added.push(after[next]!)
    if (type !== 'added') old += 1
    if (type !== 'removed') next += 1
  }
  writeChanged()
  return kept
}

/** A node alone in its parent, which is read for what it says of it. A task by itself would say nothing. */
function holding(parent: AdfNode, node: AdfNode): AdfNode {
  const isLine = parent.type === 'taskItem' || parent.type === 'decisionItem'
  return { ...(isLine ? { type: 'paragraph' } : parent), content: [node] }
}

/** A row with merged cells is written with empty ones at its end, so that all rows are equally long. */
function withoutFiller(row: AdfNode, least = 0): AdfNode {
  if (row.type !== 'tableRow' || !row.content) return row
  const last = row.content.findLastIndex(cell => adfNodeToMarkdown(cell))
  return { ...row, content: row.content.slice(0, Math.max(least, last + 1)) }
}

/** What a node becomes whose text was changed in its place. */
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
