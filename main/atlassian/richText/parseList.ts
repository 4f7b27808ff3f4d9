import { type AdfNode, paragraph } from './adf'
import { readListItem } from './markdownLines'

/** An item two blanks or more further in than the one before it begins a list inside that item. */
const NESTED_INDENT = 2

interface OpenList {
  /** How far in its items stand. */
  indent: number
  node: AdfNode
}

/**
 * Parses the lines of one list, the first of them an item. A line without a marker is a further paragraph of
 * the item under which it stands. Lists indented by three or four blanks nest just as those by two.
 */
export function parseList(lines: readonly string[]): AdfNode {
  const root: OpenList = { indent: Number.POSITIVE_INFINITY, node: bulletList() }
  const open = [root]
  const closeDownTo = (indent: number) => {
    while (open.length > 1 && open.at(-1)!.indent > indent) open.pop()
    return open.at(-1)!
  }
  for (const line of lines) {
    const item = readListItem(line)
    if (!item) {
      const text = line.trimStart()
      const { node } = closeDownTo(line.length - text.length - NESTED_INDENT)
      node.content!.at(-1)!.content!.push(paragraph([text]))
      continue
    }
    const { indent, isNumbered, text } = item
    let list = closeDownTo(indent)
    if (indent >= list.indent + NESTED_INDENT) {
      list = { indent, node: listInside(list.node.content!.at(-1)!) }
      open.push(list)
    }
    list.indent = Math.min(list.indent, indent)
    if (isNumbered) Object.assign(list.node, { type: 'orderedList', attrs: { order: 1 } })
    list.node.content!.push({ type: 'listItem', content: [paragraph([text])] })
  }
  return root.node
}

/** The list that ends an item goes on; an item that ends in text gets a new one. */
function listInside(item: AdfNode): AdfNode {
  const last = item.content!.at(-1)!
  if (last.type !== 'paragraph') return last
  const list = bulletList()
  item.content!.push(list)
  return list
}

function bulletList(): AdfNode {
  return { type: 'bulletList', content: [] }
}
