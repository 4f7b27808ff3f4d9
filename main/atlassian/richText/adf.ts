/** A node of the Atlassian document format, as we write it. */
export interface AdfNode {
  type: string
  attrs?: Record<string, unknown>
  content?: AdfNode[]
  text?: string
}

export interface AdfDocument {
  type: 'doc'
  version: 1
  content: AdfNode[]
}

/** Jira refuses a text node without text. */
export function textNodes(text: string): AdfNode[] {
  return text ? [{ type: 'text', text }] : []
}

export function paragraph(lines: readonly string[]): AdfNode {
  const content = lines.flatMap((line, place) => [
    ...(place > 0 ? [{ type: 'hardBreak' }] : []),
    ...textNodes(line),
  ])
  return { type: 'paragraph', content }
}

/** A node as Jira hands it over: any field may be missing or of another kind than it should be. */
export type ForeignNode = Record<string, unknown>

export function isRecord(value: unknown): value is ForeignNode {
  return typeof value === 'object' && value !== null
}

export function childNodes(node: unknown): ForeignNode[] {
  return isRecord(node) && Array.isArray(node.content) ? node.content.filter(isRecord) : []
}
