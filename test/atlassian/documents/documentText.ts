import type { AdfNode } from '../siteData'

/** All characters of a document, which is what Jira's limit counts and its search looks through. */
export function documentText(node: AdfNode | null): string {
  if (!node) return ''
  return (node.text ?? '') + (node.content ?? []).map(documentText).join(' ')
}
