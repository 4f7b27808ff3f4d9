import { isBlank } from '../../../shared/text/markdownLines'
import {
  codeBlock,
  joinBlocks,
  markBetweenBlanks as mark,
  quote,
  table,
  tableCell,
  taskLine,
  titledQuote,
} from './markdownParts'
import { attributeOf, parseStorage, type StorageElement, type StorageNode } from './parseStorage'

/** Turns the body of a Confluence page into markdown. It never fails, whatever the body holds. */
export function storageToMarkdown(value: string): string {
  return renderBlocks(parseStorage(value), 0)
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

function renderBlocks(nodes: readonly StorageNode[], level: number): string {
  return joinBlocks(nodes.map(node => renderBlockNode(node, level)))
}

function renderBlockNode(node: StorageNode, level: number): string {
  if (typeof node === 'string') return collapse(node).trim()
  const { tag, children } = node
  switch (tag) {
    case 'h1':
    case 'h2':
    case 'h3':
    case 'h4':
    case 'h5':
    case 'h6':
      return `${'#'.repeat(Number(tag[1]))} ${renderLine(children)}`
    case 'p':
    case 'div':
      return renderLine(children)
    case 'ul':
    case 'ol':
      return renderHtmlList(node, level)
    case 'pre':
      return codeBlock('', rawText(node))
    case 'blockquote':
      return quote(renderBlocks(children, level))
    case 'hr':
      return '---'
    case 'table':
      return table(tableRows(node))
    case 'ac:structured-macro':
    case 'ac:macro':
      return renderMacro(node, level)
    case 'ac:task-list':
      return renderTaskList(node, level)
    case 'ac:layout':
    case 'ac:layout-section':
    case 'ac:layout-cell':
    case 'ac:rich-text-body':
      return renderBlocks(children, level)
    case 'ac:image':
      return '[image]'
    default:
      return renderBlocks(children, level) || renderLine(children)
  }
}

function renderHtmlList(list: StorageElement, level: number): string {
  const items = elements(list).filter(({ tag }) => tag === 'li')
  return items
    .flatMap((item, place) => {
      const marker = list.tag === 'ol' ? `${place + 1}.` : '-'
      const own = item.children.filter(child => !isList(child))
      const nested = elements(item).filter(isList)
      return [
        `${indentation(level)}${marker} ${renderLine(own)}`,
        ...nested.map(inner => renderHtmlList(inner, level + 1)).filter(Boolean),
      ]
    })
    .join('\n')
}

function isList(node: StorageNode): boolean {
  return typeof node !== 'string' && (node.tag === 'ul' || node.tag === 'ol')
}

function renderTaskList(list: StorageElement, level: number): string {
  const tasks = elements(list).filter(({ tag }) => tag === 'ac:task')
  return tasks
    .map(task => {
      const status = findChild(task, 'ac:task-status')
      const isDone = status !== undefined && rawText(status).trim() === 'complete'
      const text = renderLine(findChild(task, 'ac:task-body')?.children ?? [])
      return taskLine(indentation(level), isDone, text)
    })
    .join('\n')
}

function tableRows(element: StorageElement): string[][] {
  return elements(element).flatMap(child => {
    if (child.tag !== 'tr') return tableRows(child)
    const cells = elements(child).filter(({ tag }) => tag === 'td' || tag === 'th')
    return [cells.map(cell => tableCell(renderBlocks(cell.children, 0)))]
  })
}

const PANELS = new Set(['info', 'note', 'warning', 'tip', 'panel'])

function renderMacro(macro: StorageElement, level: number): string {
  const name = attributeOf(macro, 'ac:name') ?? 'macro'
  if (name === 'code') {
    const code = findChild(macro, 'ac:plain-text-body')
    return codeBlock(macroParameter(macro, 'language') ?? '', code ? rawText(code) : '')
  }
  const title = macroParameter(macro, 'title')
  const body = findChild(macro, 'ac:rich-text-body')
  if (body && PANELS.has(name)) return titledQuote(title ?? name, renderBlocks(body.children, level))
  const header = `[macro: ${name}${title ? ` — ${title}` : ''}]`
  return body ? `${header}\n\n${renderBlocks(body.children, level)}` : header
}

function macroParameter(macro: StorageElement, name: string): string | undefined {
  const parameter = elements(macro).find(
    child => child.tag === 'ac:parameter' && attributeOf(child, 'ac:name') === name,
  )
  return (parameter && rawText(parameter).trim()) || undefined
}

/** A block's own text. White space counts inside it, not at its ends. */
function renderLine(nodes: readonly StorageNode[]): string {
  return renderInline(nodes).trim()
}

function renderInline(nodes: readonly StorageNode[]): string {
  return nodes.map(renderInlineNode).join('')
}

function renderInlineNode(node: StorageNode): string {
  if (typeof node === 'string') return collapse(node)
  const { tag, children } = node
  switch (tag) {
    case 'strong':
    case 'b':
      return mark(renderInline(children), text => text && `**${text}**`)
    case 'em':
    case 'i':
      return mark(renderInline(children), text => text && `*${text}*`)
    case 'code':
      return mark(renderInline(children), text => `\`${text}\``)
    case 's':
    case 'del':
      return mark(renderInline(children), text => `~~${text}~~`)
    case 'br':
      return '\n'
    case 'a': {
      const href = attributeOf(node, 'href')
      return mark(renderInline(children), text => (href ? `[${text || href}](${href})` : text))
    }
    case 'ac:link':
      return renderPageLink(node)
    case 'ac:emoticon':
      return attributeOf(node, 'ac:emoji-fallback') ?? attributeOf(node, 'ac:name') ?? ''
    case 'time':
      return attributeOf(node, 'datetime') ?? renderInline(children)
    case 'img': {
      const alt = attributeOf(node, 'alt')
      return alt ? `[image: ${alt}]` : '[image]'
    }
    default:
      return renderInline(children)
  }
}

function renderPageLink(link: StorageElement): string {
  const body = findChild(link, 'ac:plain-text-link-body') ?? findChild(link, 'ac:link-body')
  const raw = body ? rawText(body) : ''
  if (!isBlank(raw)) return `${/^\s/.test(raw) ? ' ' : ''}${raw.trim()}${/\s$/.test(raw) ? ' ' : ''}`
  const page = findChild(link, 'ri:page')
  const title = page && attributeOf(page, 'ri:content-title')
  return mark(renderInline(body?.children ?? []), text => text || (title ? `[[${title}]]` : ''))
}

function collapse(text: string): string {
  return /\s\s|[^\S ]/.test(text) ? text.replace(/\s+/g, ' ') : text
}

function indentation(level: number): string {
  return '  '.repeat(level)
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
