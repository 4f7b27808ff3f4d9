/**
 * A node of the Atlassian document format, as we write it. It is a type and no interface, because only a type can be
 * passed on as a `ForeignNode`.
 */
export type AdfNode = {
  type: string
  attrs?: Record<string, unknown>
  content?: AdfNode[]
  text?: string
  marks?: AdfMark[]
}

export type AdfMark = {
  type: string
  attrs?: Record<string, unknown>
}

export interface AdfDocument {
  type: 'doc'
  version: 1
  content: AdfNode[]
}

/** A text as nodes: none for an empty one, since Jira refuses that, as it does an empty list of marks. */
export function textNodes(text: string, marks: readonly AdfMark[] = []): AdfNode[] {
  return text ? [{ type: 'text', text, ...(marks.length > 0 && { marks: [...marks] }) }] : []
}

/** A node as Jira hands it over: any field may be missing or of another kind than it should be. */
export type ForeignNode = Record<string, unknown>

export function isRecord(value: unknown): value is ForeignNode {
  return typeof value === 'object' && value !== null
}

export function childNodes(node: unknown): ForeignNode[] {
  return isRecord(node) && Array.isArray(node.content) ? node.content.filter(isRecord) : []
}
