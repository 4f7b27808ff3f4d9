import { isBlank } from '../../../shared/text/markdownLines'
import { indentLines, joinBlocks, titledQuote } from './markdownParts'
import { attributeOf, type StorageElement, type StorageNode } from './parseStorage'
import { elements, rawText } from './storageElements'

type RenderContent = (content: readonly StorageNode[]) => string

/**
 * Writes what only Confluence's present editor knows: panels, decisions and apps. Each is an "ac:adf-node" with its
 * attributes and its content. What follows that node tells the same once more, for older readers, and is left out.
 */
export function renderExtension(extension: StorageElement, renderContent: RenderContent): string {
  const nodes = elements(extension).filter(({ tag }) => tag === 'ac:adf-node')
  return joinBlocks(nodes.map(node => renderNode(node, renderContent)))
}

function renderNode(node: StorageElement, renderContent: RenderContent): string {
  const type = attributeOf(node, 'type') ?? ''
  const parts = elements(node).flatMap(child => {
    if (child.tag === 'ac:adf-node') return [renderNode(child, renderContent)]
    return child.tag === 'ac:adf-content' ? [renderContent(child.children)] : []
  })
  const text = joinBlocks(parts)
  if (type === 'panel') return titledQuote(panelName(node), text)
  if (type === 'decision-list') return parts.filter(part => !isBlank(part)).join('\n')
  if (type === 'decision-item') return isBlank(text) ? '' : `- (decision) ${indentLines(text, '  ')}`
  return type.endsWith('extension') ? joinBlocks([`[macro: ${appName(node)}]`, text]) : text
}

function panelName(panel: StorageElement): string {
  const name = editorAttribute(panel, 'panel-type')
  return !name || name === 'custom' ? 'panel' : name
}

/** The name of an app as people read it, or else the last part of its key. */
function appName(app: StorageElement): string {
  const key = editorAttribute(app, 'extension-key')
  return editorAttribute(app, 'text') ?? key?.split('/').at(-1) ?? 'app'
}

function editorAttribute(node: StorageElement, key: string): string | undefined {
  const isIt = (child: StorageElement) =>
    child.tag === 'ac:adf-attribute' && attributeOf(child, 'key') === key
  const attribute = elements(node).find(isIt)
  return (attribute && rawText(attribute).trim()) || undefined
}
