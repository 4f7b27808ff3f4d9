/*
 * Walks a node tree and writes it as markdown, with `renderBlock` for what takes lines of its own
 * and `renderInline` for what runs within a line. Types that neither knows are written by their
 * children. Attributes are checked as they are read, and one of the wrong kind counts as missing.
 * `NamedNodes` finds nodes by this very output and `editTexts` compares it line by line with the
 * edited text, so a change of format reaches both.
 */
import { isBlank } from '../../../shared/text/markdownLines'
import { childNodes, type ForeignNode, isRecord } from './adf'
import {
  codeBlock,
  indentLines,
  joinBlocks,
  quote,
  table,
  tableCell,
  taskLine,
  titledQuote,
} from './markdownParts'
import { markedText } from './markedText'

/** Turns a description or comment of Jira into markdown. It never fails; what is no document gives no text. */
export function adfToMarkdown(value: unknown): string {
  return joinBlocks(childNodes(value).map(adfNodeToMarkdown)).trim()
}

/** The markdown of one node at the top of a document. */
export function adfNodeToMarkdown(node: ForeignNode): string {
  try {
    return renderBlock(node)
  } catch (error) {
    // The node is nested deeper than the call stack reaches, so that only its text can be shown.
    if (error instanceof RangeError) return collectRawText(node)
    throw error
  }
}

function renderBlock(node: ForeignNode): string {
  switch (node.type) {
    case 'heading':
      return `${'#'.repeat(clampHeadingLevel(attribute(node, 'level')))} ${renderInline(node).replace(/\n+/g, ' ')}`
    case 'paragraph':
      return renderInline(node)
    case 'bulletList':
    case 'orderedList':
      return renderList(node, '').join('\n')
    case 'codeBlock':
      return codeBlock(textAttribute(node, 'language') ?? '', collectRawText(node))
    case 'blockquote':
      return quote(renderChildBlocks(node))
    case 'rule':
      return '---'
    case 'table':
      return table(childNodes(node).filter(isOfType('tableRow')).map(renderCells))
    case 'mediaGroup':
    case 'mediaSingle':
      return renderMediaPlaceholder(childNodes(node))
    case 'panel':
      return titledQuote(textAttribute(node, 'panelType') ?? 'info', renderChildBlocks(node))
    case 'expand':
    case 'nestedExpand':
      return `**${textAttribute(node, 'title') || 'Details'}**\n\n${renderChildBlocks(node)}`
    case 'taskList':
      return renderTaskList(node, '')
    case 'decisionList':
      // An item holds either blocks or bare text. Bare text gives nothing when read as blocks, so
      // `renderInline` then takes it.
      return childNodes(node)
        .map(entry => renderChildBlocks(entry) || renderInline(entry))
        .filter(text => !isBlank(text))
        .map(text => `- (decision) ${indentLines(text, ITEM_INDENT)}`)
        .join('\n')
    case 'blockCard':
    case 'embedCard':
      return renderCard(node)
    default:
      return renderChildBlocks(node)
  }
}

function renderChildBlocks(node: ForeignNode): string {
  // Calls `renderBlock` and not `adfNodeToMarkdown`, so that a RangeError travels up to the node
  // at the top, where the stack is free again for `collectRawText`.
  return joinBlocks(childNodes(node).map(renderBlock))
}

/** How much further in the lines under an item stand that belong to it. */
const ITEM_INDENT = '  '

/** Writes a list as lines, so that a deeply nested one is put together once and not again at every level. */
function renderList(list: ForeignNode, indent: string): string[] {
  const order = attribute(list, 'order')
  const first = typeof order === 'number' ? order : 1
  const inner = indent + ITEM_INDENT
  return childNodes(list).flatMap((item, place) => {
    const marker = list.type === 'orderedList' ? `${first + place}.` : '-'
    const lines: string[] = []
    // Only the first text of an item gets the marker. Later ones stand under it: with order 3 the
    // first item begins "3. " and its second paragraph two blanks in.
    const write = (text: string) => {
      lines.push(`${lines.length === 0 ? `${indent}${marker} ` : inner}${indentLines(text, inner)}`)
    }
    for (const child of childNodes(item)) {
      if (isList(child)) {
        // A nested list that comes first needs a line with the marker above it, as in "4. "
        // followed by "  - e".
        if (lines.length === 0) write('')
        // These lines already carry their indent, so they skip `write`. Spreading a very long list
        // into one `push` could throw a RangeError, which would pass for deep nesting.
        for (const line of renderList(child, inner)) lines.push(line)
      } else {
        const text = renderBlock(child)
        if (!isBlank(text)) write(text)
      }
    }
    // An empty item keeps a line of its own; otherwise the numbers could jump from 3 to 5.
    if (lines.length === 0) write('')
    return lines
  })
}

function isList({ type }: ForeignNode): boolean {
  return type === 'bulletList' || type === 'orderedList'
}

function renderTaskList(list: ForeignNode, indent: string): string {
  return childNodes(list)
    .map(entry =>
      entry.type === 'taskList'
        ? renderTaskList(entry, indent + ITEM_INDENT)
        : taskLine(indent, attribute(entry, 'state') === 'DONE', renderInline(entry)),
    )
    .join('\n')
}

function renderCells(row: ForeignNode): string[] {
  return childNodes(row).map(cell => tableCell(renderChildBlocks(cell)))
}

function renderMediaPlaceholder(media: readonly ForeignNode[]): string {
  // Children without a name are left out, so a named picture and a nameless one give a single
  // line. The bare placeholder stands only if none has a name.
  const names = media.flatMap(child => textAttribute(child, 'alt') || [])
  return names.map(name => `[attachment: ${name}]`).join('\n') || '[attachment]'
}

function renderInline(node: ForeignNode): string {
  let written = ''
  // Neighbouring texts are gathered and handed to `markedText` together, so that it can see which
  // marks run on from one to the next.
  let texts: ForeignNode[] = []
  for (const child of childNodes(node)) {
    if (child.type === 'text') {
      texts.push(child)
    } else {
      written += markedText(texts) + renderInlineNode(child)
      texts = []
    }
  }
  return written + markedText(texts)
}

function renderInlineNode(node: ForeignNode): string {
  switch (node.type) {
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
    case 'mediaInline':
      return renderMediaPlaceholder([node])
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

/** A date without its time. Jira gives the milliseconds as text. */
function renderDate(timestamp: unknown): string {
  // `Number` makes 0 of a blank text, which would read as 1970-01-01.
  const isGiven = typeof timestamp === 'number' || (typeof timestamp === 'string' && !isBlank(timestamp))
  const date = new Date(isGiven ? Number(timestamp) : Number.NaN)
  // `toISOString` throws a RangeError for an invalid date, and `adfNodeToMarkdown` would take that
  // for deep nesting. The day is that of UTC.
  return Number.isNaN(date.getTime()) ? '' : date.toISOString().split('T')[0]!
}

function collectRawText(node: ForeignNode): string {
  const parts: string[] = []
  // Keeps its own stack in place of recursion, so that deep nesting can't exhaust the call stack
  // here as well.
  const ahead = [node]
  for (let next = ahead.pop(); next; next = ahead.pop()) {
    if (typeof next.text === 'string') parts.push(next.text)
    if (next.type === 'hardBreak') parts.push('\n')
    // `pop` takes the last one first, so the children go on in reverse: a and b are pushed as b, a
    // and come off as a, b.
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
