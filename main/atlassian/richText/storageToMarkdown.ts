import { isBlank } from '../../../shared/text/markdownLines'
import {
  codeBlock,
  indentLines,
  joinBlocks,
  linkTarget,
  markBetweenBlanks as mark,
  quote,
  table,
  tableCell,
  taskLine,
  titledQuote,
  touchesLetters,
} from './markdownParts'
import { attributeOf, parseStorage, type StorageElement, type StorageNode } from './parseStorage'

/** Who an account is. A page has only the ids of those it mentions. */
type NameOf = (accountId: string) => string | undefined

/** Turns the body of a Confluence page into markdown. It never fails, whatever the body holds. */
export function storageToMarkdown(value: string, nameOf: NameOf = () => undefined): string {
  return renderBlocks(parseStorage(value), nameOf)
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

function renderBlocks(nodes: readonly StorageNode[], nameOf: NameOf): string {
  return joinBlocks(nodes.map(node => renderBlockNode(node, nameOf)))
}

function renderBlockNode(node: StorageNode, nameOf: NameOf): string {
  if (typeof node === 'string') return collapse(node).trim()
  const { tag, children } = node
  switch (tag) {
    case 'h1':
    case 'h2':
    case 'h3':
    case 'h4':
    case 'h5':
    case 'h6':
      return `${'#'.repeat(Number(tag[1]))} ${renderLine(children, nameOf)}`
    case 'p':
    case 'div':
      return renderLine(children, nameOf)
    case 'ul':
    case 'ol':
      return renderHtmlList(node, nameOf)
    case 'pre':
      return codeBlock('', rawText(node))
    case 'blockquote':
      return quote(renderBlocks(children, nameOf))
    case 'hr':
      return '---'
    case 'table':
      return table(tableRows(node, nameOf))
    case 'ac:structured-macro':
    case 'ac:macro':
      return renderMacro(node, nameOf)
    case 'ac:task-list':
      return renderTaskList(node, nameOf)
    case 'ac:layout':
    case 'ac:layout-section':
    case 'ac:layout-cell':
    case 'ac:rich-text-body':
      return renderBlocks(children, nameOf)
    case 'ac:image':
      return '[image]'
    default:
      return renderBlocks(children, nameOf) || renderLine(children, nameOf)
  }
}

/** How much further in everything stands that belongs to an item. */
const ITEM_INDENT = '  '

function renderHtmlList(list: StorageElement, nameOf: NameOf): string {
  const items = elements(list).filter(({ tag }) => tag === 'li')
  return items
    .map((item, place) => {
      const lines = renderItem(item, nameOf)
      const begins = isList(item.children.find(child => typeof child !== 'string' || !isBlank(child)))
      const marker = list.tag === 'ol' ? `${place + 1}.` : '-'
      return `${marker} ${indentLines([...(begins ? [''] : []), ...lines].join('\n'), ITEM_INDENT)}`
    })
    .join('\n')
}

/** Each paragraph, and the text between them, on lines of its own. */
function renderItem({ children }: StorageElement, nameOf: NameOf): string[] {
  const lines: string[] = []
  let line: StorageNode[] = []
  const writeLine = () => {
    lines.push(renderLine(line, nameOf))
    line = []
  }
  for (const child of children) {
    if (!isBlock(child)) {
      line.push(child)
      continue
    }
    writeLine()
    lines.push(renderBlockNode(child, nameOf))
  }
  writeLine()
  return lines.filter(text => !isBlank(text))
}

const BLOCKS = new Set(['p', 'div', 'ul', 'ol', 'pre', 'blockquote', 'table', 'hr', 'ac:task-list'])

function isBlock(node: StorageNode): node is StorageElement {
  if (typeof node === 'string') return false
  return (
    BLOCKS.has(node.tag) || !!findChild(node, 'ac:rich-text-body') || attributeOf(node, 'ac:name') === 'code'
  )
}

function isList(node: StorageNode | undefined): boolean {
  return typeof node === 'object' && (node.tag === 'ul' || node.tag === 'ol')
}

function renderTaskList(list: StorageElement, nameOf: NameOf): string {
  return elements(list)
    .flatMap(entry => {
      if (entry.tag === 'ac:task-list')
        return ITEM_INDENT + indentLines(renderTaskList(entry, nameOf), ITEM_INDENT)
      if (entry.tag !== 'ac:task') return []
      const status = findChild(entry, 'ac:task-status')
      const isDone = status !== undefined && rawText(status).trim() === 'complete'
      const body = findChild(entry, 'ac:task-body')
      return taskLine('', isDone, body ? renderItem(body, nameOf).join('\n') : '')
    })
    .join('\n')
}

function tableRows(element: StorageElement, nameOf: NameOf): string[][] {
  return elements(element).flatMap(child => {
    if (child.tag !== 'tr') return tableRows(child, nameOf)
    const cells = elements(child).filter(({ tag }) => tag === 'td' || tag === 'th')
    return [cells.map(cell => tableCell(renderBlocks(cell.children, nameOf)))]
  })
}

const PANELS = new Set(['info', 'note', 'warning', 'tip', 'panel'])

function renderMacro(macro: StorageElement, nameOf: NameOf): string {
  const name = attributeOf(macro, 'ac:name') ?? 'macro'
  if (name === 'code') {
    const code = findChild(macro, 'ac:plain-text-body')
    return codeBlock(macroParameter(macro, 'language') ?? '', code ? rawText(code) : '')
  }
  const title = macroParameter(macro, 'title')
  const body = findChild(macro, 'ac:rich-text-body')
  if (body && PANELS.has(name)) return titledQuote(title ?? name, renderBlocks(body.children, nameOf))
  const header = `[macro: ${name}${title ? ` — ${title}` : ''}]`
  return body ? `${header}\n\n${renderBlocks(body.children, nameOf)}` : header
}

/** In a line, a macro is what people see of it. */
function renderInlineMacro(macro: StorageElement, nameOf: NameOf): string {
  const name = attributeOf(macro, 'ac:name')
  if (name === 'status') {
    const title = macroParameter(macro, 'title')
    return title ? `[${title}]` : ''
  }
  if (name === 'jira') return macroParameter(macro, 'key') ?? ''
  const text = findChild(macro, 'ac:plain-text-body')
  return text ? rawText(text) : renderInline(findChild(macro, 'ac:rich-text-body')?.children ?? [], nameOf)
}

function macroParameter(macro: StorageElement, name: string): string | undefined {
  const parameter = elements(macro).find(
    child => child.tag === 'ac:parameter' && attributeOf(child, 'ac:name') === name,
  )
  return (parameter && rawText(parameter).trim()) || undefined
}

/** A block's own text. White space counts inside it, not at its ends. */
function renderLine(nodes: readonly StorageNode[], nameOf: NameOf): string {
  return renderInline(nodes, nameOf).trim()
}

function renderInline(nodes: readonly StorageNode[], nameOf: NameOf): string {
  let written = ''
  nodes.forEach((node, place) => {
    if (typeof node === 'string' || (node.tag !== 'em' && node.tag !== 'i')) {
      written += renderInlineNode(node, nameOf)
      return
    }
    const inner = renderInline(node.children, nameOf)
    const next = nodes[place + 1]
    const isRead = !touchesLetters(written, inner, typeof next === 'string' ? next : '')
    written += isRead ? mark(inner, text => text && `*${text}*`) : inner
  })
  return written
}

function renderInlineNode(node: StorageNode, nameOf: NameOf): string {
  if (typeof node === 'string') return collapse(node)
  const { tag, children } = node
  switch (tag) {
    case 'strong':
    case 'b':
      return mark(renderInline(children, nameOf), text => text && `**${text}**`)
    case 'code':
      return mark(renderInline(children, nameOf), text => (text.includes('`') ? text : `\`${text}\``))
    case 's':
    case 'del':
      return mark(renderInline(children, nameOf), text => `~~${text}~~`)
    case 'br':
      return '\n'
    case 'a': {
      const href = attributeOf(node, 'href')
      const write = (text: string) => (href ? `[${text || href}](${linkTarget(href)})` : text)
      return mark(renderInline(children, nameOf), write)
    }
    case 'ac:link':
      return renderPageLink(node, nameOf)
    case 'ac:structured-macro':
    case 'ac:macro':
      return renderInlineMacro(node, nameOf)
    case 'ac:emoticon':
      return attributeOf(node, 'ac:emoji-fallback') ?? attributeOf(node, 'ac:name') ?? ''
    case 'time':
      return attributeOf(node, 'datetime') ?? renderInline(children, nameOf)
    case 'img': {
      const alt = attributeOf(node, 'alt')
      return alt ? `[image: ${alt}]` : '[image]'
    }
    default:
      return renderInline(children, nameOf)
  }
}

function renderPageLink(link: StorageElement, nameOf: NameOf): string {
  const body = findChild(link, 'ac:plain-text-link-body') ?? findChild(link, 'ac:link-body')
  const raw = body ? rawText(body) : ''
  if (!isBlank(raw)) return `${/^\s/.test(raw) ? ' ' : ''}${raw.trim()}${/\s$/.test(raw) ? ' ' : ''}`
  const user = findChild(link, 'ri:user')
  if (user) return `@${nameOf(attributeOf(user, 'ri:account-id') ?? '') ?? 'unknown'}`
  const page = findChild(link, 'ri:page')
  const title = page && attributeOf(page, 'ri:content-title')
  return mark(renderInline(body?.children ?? [], nameOf), text => text || (title ? `[[${title}]]` : ''))
}

function collapse(text: string): string {
  return /\s\s|[^\S ]/.test(text) ? text.replace(/\s+/g, ' ') : text
}

function elements({ children }: StorageElement): StorageElement[] {
  return children.filter(child => typeof child !== 'string')
}

function findChild(element: StorageElement, tag: string): StorageElement | undefined {
  return elements(element).find(child => child.tag === tag)
}

function rawText({ children }: StorageElement): string {
  return children.map(child => (typeof child === 'string' ? child : rawText(child))).join('')
}
