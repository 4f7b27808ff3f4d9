import { childNodes, type ForeignNode, isRecord } from './adf'
import {
  codeBlock,
  isBlank,
  joinBlocks,
  quote,
  table,
  tableCell,
  taskLine,
  titledQuote,
} from './markdownParts'

/** Turns a description or comment of Jira into markdown. It never fails; what is no document gives no text. */
export function adfToMarkdown(value: unknown): string {
  return joinBlocks(childNodes(value).map(adfNodeToMarkdown)).trim()
}

/** The markdown of one node at the top of a document. */
export function adfNodeToMarkdown(node: ForeignNode): string {
  try {
    return renderBlock(node, 0)
  } catch (error) {
    // Nested deeper than the call stack reaches: its text is all that is left to show.
    if (error instanceof RangeError) return collectRawText(node)
    throw error
  }
}

function renderBlock(node: ForeignNode, level: number): string {
  switch (node.type) {
    case 'heading':
      return `${'#'.repeat(clampHeadingLevel(attribute(node, 'level')))} ${renderInline(node)}`
    case 'paragraph':
      return renderInline(node)
    case 'bulletList':
    case 'orderedList':
      return renderList(node, level).join('\n')
    case 'codeBlock':
      return codeBlock(textAttribute(node, 'language') ?? '', collectRawText(node))
    case 'blockquote':
      return quote(renderChildBlocks(node, level))
    case 'rule':
      return '---'
    case 'table':
      return table(childNodes(node).filter(isOfType('tableRow')).map(renderCells))
    case 'mediaGroup':
    case 'mediaSingle':
      return renderMediaPlaceholder(node)
    case 'panel':
      return titledQuote(textAttribute(node, 'panelType') ?? 'info', renderChildBlocks(node, level))
    case 'expand':
    case 'nestedExpand':
      return `**${textAttribute(node, 'title') || 'Details'}**\n\n${renderChildBlocks(node, level)}`
    case 'taskList':
      return renderTaskList(node, level)
    case 'decisionList':
      return childNodes(node)
        .map(entry => renderChildBlocks(entry, level) || renderInline(entry))
        .filter(text => !isBlank(text))
        .map(text => `- (decision) ${text}`)
        .join('\n')
    case 'blockCard':
    case 'embedCard':
      return renderCard(node)
    default:
      return renderChildBlocks(node, level)
  }
}

function renderChildBlocks(node: ForeignNode, level: number): string {
  return joinBlocks(childNodes(node).map(child => renderBlock(child, level)))
}

/** In lines, so that a deeply nested list is put together once and not again at every level. */
function renderList(list: ForeignNode, level: number): string[] {
  const indentation = '  '.repeat(level)
  const order = attribute(list, 'order')
  const first = typeof order === 'number' ? order : 1
  return childNodes(list).flatMap((item, place) => {
    const marker = list.type === 'orderedList' ? `${first + place}.` : '-'
    const lines: string[] = []
    const write = (text: string) => {
      lines.push(`${indentation}${lines.length === 0 ? `${marker} ` : '  '}${text}`)
    }
    for (const child of childNodes(item)) {
      if (isList(child)) {
        if (lines.length === 0) write('')
        for (const line of renderList(child, level + 1)) lines.push(line)
      } else {
        const text = renderBlock(child, level)
        if (!isBlank(text)) write(text)
      }
    }
    if (lines.length === 0) write('')
    return lines
  })
}

function isList({ type }: ForeignNode): boolean {
  return type === 'bulletList' || type === 'orderedList'
}

function renderTaskList(list: ForeignNode, level: number): string {
  return childNodes(list)
    .map(entry => taskLine('  '.repeat(level), attribute(entry, 'state') === 'DONE', renderInline(entry)))
    .join('\n')
}

function renderCells(row: ForeignNode): string[] {
  return childNodes(row).map(cell => tableCell(renderChildBlocks(cell, 0)))
}

function renderMediaPlaceholder(node: ForeignNode): string {
  const names = childNodes(node).flatMap(child => textAttribute(child, 'alt') || [])
  return names.map(name => `[attachment: ${name}]`).join('\n') || '[attachment]'
}

function renderInline(node: ForeignNode): string {
  return childNodes(node).map(renderInlineNode).join('')
}

function renderInlineNode(node: ForeignNode): string {
  switch (node.type) {
    case 'text':
      return applyMarks(typeof node.text === 'string' ? node.text : '', node.marks)
    case 'mention':
      return textAttribute(node, 'text') ?? `@${textAttribute(node, 'displayName') ?? 'unknown'}`
    case 'emoji':
      return textAttribute(node, 'shortName') ?? ''
    case 'hardBreak':
      return '\n'
    case 'inlineCard':
    case 'blockCard':
    case 'embedCard':
      return renderCard(node)
    case 'status': {
      const text = textAttribute(node, 'text')
      return text ? `[${text}]` : ''
    }
    case 'date':
      return renderDate(attribute(node, 'timestamp'))
    default:
      return renderInline(node)
  }
}

function renderCard(node: ForeignNode): string {
  const url = textAttribute(node, 'url')
  return url ? `<${url}>` : ''
}

/** Jira writes the milliseconds as text. */
function renderDate(timestamp: unknown): string {
  const isGiven = typeof timestamp === 'number' || (typeof timestamp === 'string' && !isBlank(timestamp))
  const date = new Date(isGiven ? Number(timestamp) : Number.NaN)
  return Number.isNaN(date.getTime()) ? '' : date.toISOString().split('T')[0]!
}

/** The first mark ends up innermost. */
function applyMarks(text: string, marks: unknown): string {
  if (!Array.isArray(marks)) return text
  return marks.filter(isRecord).reduce((marked: string, mark) => {
    switch (mark.type) {
      case 'strong':
        return `**${marked}**`
      case 'em':
        return `*${marked}*`
      case 'code':
        return `\`${marked}\``
      case 'strike':
        return `~~${marked}~~`
      case 'link': {
        const href = textAttribute(mark, 'href')
        return href ? `[${marked}](${href})` : marked
      }
      default:
        return marked
    }
  }, text)
}

function collectRawText(node: ForeignNode): string {
  const parts: string[] = []
  const ahead = [node]
  for (let next = ahead.pop(); next; next = ahead.pop()) {
    if (typeof next.text === 'string') parts.push(next.text)
    if (next.type === 'hardBreak') parts.push('\n')
    ahead.push(...childNodes(next).reverse())
  }
  return parts.join('')
}

function clampHeadingLevel(level: unknown): number {
  return typeof level === 'number' ? Math.min(6, Math.max(1, Math.trunc(level))) : 1
}

function isOfType(type: string): (node: ForeignNode) => boolean {
  return node => node.type === type
}

function attribute(node: ForeignNode, name: string): unknown {
  return isRecord(node.attrs) ? node.attrs[name] : undefined
}

function textAttribute(node: ForeignNode, name: string): string | undefined {
  const value = attribute(node, name)
  return typeof value === 'string' ? value : undefined
}
