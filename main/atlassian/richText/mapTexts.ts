import type { AdfNode } from './adf'

/** Where a text stands among its siblings. */
interface TextPlace {
  isFirst: boolean
  isLast: boolean
  isMarked: boolean
}

export type ChangeText = (text: string, place: TextPlace) => string

/** Attributes that users see as text, and what they see where there is none: a fold without a title reads "Details". */
const TITLES: Record<string, readonly [attribute: string, shown?: string]> = {
  media: ['alt'],
  mediaInline: ['alt'],
  status: ['text'],
  expand: ['title', 'Details'],
  nestedExpand: ['title', 'Details'],
}

/** Copies nodes with their texts changed, always in the same order. A text node that is left empty is dropped. */
export function mapTexts(nodes: readonly AdfNode[], change: ChangeText): AdfNode[] {
  return nodes.flatMap((node, place) => {
    const { text, attrs, content, marks = [] } = node
    const isMarked = marks.length > 0
    const around = { isFirst: place === 0, isLast: place === nodes.length - 1, isMarked }
    if (typeof text === 'string') {
      const changed = change(text, around)
      return changed ? [{ ...node, text: changed }] : []
    }
    const copy = { ...node }
    const [attribute, shown] = TITLES[node.type] ?? []
    const title = attribute && (attrs?.[attribute] || shown)
    if (typeof title === 'string') {
      const changed = change(title, { isFirst: true, isLast: true, isMarked })
      // Jira refuses a state without a name.
      if (!changed && node.type === 'status') return []
      if (changed !== title) copy.attrs = { ...attrs, [attribute!]: changed }
    }
    if (Array.isArray(content)) copy.content = mapTexts(content, change)
    return [copy]
  })
}
