/*
 * Writes a parsed page as markdown blocks. The nodes go through renderBlocks, which has
 * renderParts split them into block elements and the lines between them; blocks go to
 * renderBlockNode by their tag, lines to renderLine. Containers such as quotes, cells and panels
 * send their children back to renderBlocks, so nesting is handled by recursion. List items and
 * tasks take renderItem instead, which has its own view of what is a block.
 */
import { isBlank } from '../../../shared/text/markdownLines'
import { renderExtension } from './editorNodes'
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
import { attributeOf, parseStorage, type StorageElement, type StorageNode } from './parseStorage'
import { elements, findChild, rawText } from './storageElements'
import { attachedFile, macroParameter, type NameOf, renderLine } from './storageLines'

/** Turns the body of a Confluence page into markdown. It never fails, whatever the body holds. */
export function storageToMarkdown(value: string, nameOf: NameOf = () => undefined): string {
  // However the blocks were joined, at most one empty line stays between them: four line ends in a
  // row become two.
  return renderBlocks(parseStorage(value), nameOf)
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

function renderBlocks(nodes: readonly StorageNode[], nameOf: NameOf): string {
  const isBlock = (node: StorageNode): node is StorageElement => !isInline(node)
  return joinBlocks(renderParts(nodes, isBlock, line => renderParagraph(line, nameOf), nameOf))
}

/** Writes each block as a part, and what stands between two blocks as one part, too. */
function renderParts(
  nodes: readonly StorageNode[],
  isBlock: (node: StorageNode) => node is StorageElement,
  writeLine: (line: readonly StorageNode[]) => string,
  nameOf: NameOf,
): string[] {
  const parts: string[] = []
  let line: StorageNode[] = []
  // Has to run before each block, or the text in front of it would come out behind it, and once
  // more after the loop for text at the end. Without collected nodes it adds no part.
  const endLine = () => {
    if (line.length) parts.push(writeLine(line))
    line = []
  }
  for (const node of nodes) {
    if (!isBlock(node)) {
      line.push(node)
      continue
    }
    endLine()
    parts.push(renderBlockNode(node, nameOf))
  }
  endLine()
  return parts
}

/**
 * The elements that can be part of a line. Lines often stand outside of any paragraph: in cells, and on pages that an
 * older editor wrote.
 */
const INLINE = new Set(
  'a abbr b big cite code del em font i img ins kbd mark s small span strike strong sub sup time tt u br'
    .split(' ')
    .concat('ac:emoticon', 'ac:inline-comment-marker', 'ac:placeholder'),
)

/** Whether a node can be part of a line. An element that holds a block can't. */
function isInline(node: StorageNode): boolean {
  // A link to a page or person belongs to a line whatever it holds, as the line writer handles its
  // inside by itself.
  if (typeof node === 'string' || node.tag === 'ac:link') return true
  const { tag, children } = node
  // A macro is inline unless it is code or has a rich text body. A span with only text is inline
  // too, but a span around two paragraphs isn't, so these stay two blocks.
  return isMacro(node) ? !isItemBlock(node) : INLINE.has(tag) && children.every(isInline)
}

function isMacro(node: StorageNode): node is StorageElement {
  return typeof node !== 'string' && (node.tag === 'ac:structured-macro' || node.tag === 'ac:macro')
}

/** Writes a line. Macros without any text beside them are written as blocks, with their names. */
function renderParagraph(nodes: readonly StorageNode[], nameOf: NameOf): string {
  const macros = nodes.filter(isMacro)
  const others = macros.length ? nodes.filter(node => !isMacro(node)) : nodes
  // A status macro titled DONE thus becomes "[DONE]" beside other text, but "[macro: status —
  // DONE]" when it stands alone or with other macros only.
  return macros.length && !renderLine(others, nameOf)
    ? joinBlocks(macros.map(macro => renderMacro(macro, nameOf)))
    : renderLine(nodes, nameOf)
}

function renderBlockNode(node: StorageElement, nameOf: NameOf): string {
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
      return renderLine(children, nameOf)
    case 'ul':
    case 'ol':
      return renderHtmlList(node, nameOf)
    case 'pre':
      // Takes the raw text, since the line writer would collapse the blanks and line ends that
      // matter here.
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
    case 'ac:adf-extension':
      return renderExtension(node, content => renderBlocks(content, nameOf))
    case 'ac:image':
      return joinBlocks(['[image]', renderBlocks(findChild(node, 'ac:caption')?.children ?? [], nameOf)])
    default:
      // Elements without a form of their own, such as div and the parts of a layout, vanish and
      // leave only their content.
      return renderBlocks(children, nameOf)
  }
}

/** How much further in the lines under an item stand that belong to it. */
const ITEM_INDENT = '  '

function renderHtmlList(list: StorageElement, nameOf: NameOf): string {
  const items = elements(list).filter(({ tag }) => tag === 'li')
  return items
    .map((item, place) => {
      const lines = renderItem(item, nameOf)
      // An item that opens with a list gets an empty first line, so that the inner marker doesn't
      // land beside the outer one. Blank text in front of the inner list doesn't count.
      const begins = isList(item.children.find(child => typeof child !== 'string' || !isBlank(child)))
      // Numbers come from the place among the items, so a start attribute has no effect.
      const marker = list.tag === 'ol' ? `${place + 1}.` : '-'
      return `${marker} ${indentLines([...(begins ? [''] : []), ...lines].join('\n'), ITEM_INDENT)}`
    })
    .join('\n')
}

/** The blocks of an item, and the texts between them, each on lines of its own. */
function renderItem({ children }: StorageElement, nameOf: NameOf): string[] {
  // Uses isItemBlock and not isInline, so that an element that is in neither set stays in the line
  // of its neighbours. An item with "e", a bold "f" and a paragraph "g" gives the two lines "e
  // **f**" and "g".
  const lines = renderParts(children, isItemBlock, line => renderLine(line, nameOf), nameOf)
  return lines.filter(text => !isBlank(text))
}

const ITEM_BLOCKS = new Set([
  'p',
  'div',
  'ul',
  'ol',
  'pre',
  'blockquote',
  'table',
  'hr',
  'ac:task-list',
  'ac:adf-extension',
])

function isItemBlock(node: StorageNode): node is StorageElement {
  if (typeof node === 'string') return false
  // Code keeps its content in a plain text body, so the check for a rich text body would miss it.
  const isCode = attributeOf(node, 'ac:name') === 'code'
  return ITEM_BLOCKS.has(node.tag) || !!findChild(node, 'ac:rich-text-body') || isCode
}

function isList(node: StorageNode | undefined): boolean {
  return typeof node === 'object' && (node.tag === 'ul' || node.tag === 'ol')
}

function renderTaskList(list: StorageElement, nameOf: NameOf): string {
  return elements(list)
    .flatMap(entry => {
      // A list directly within a list, and not within a task, goes one step deeper, under the task
      // before it. The indent is put in front separately because indentLines leaves the first line
      // as it is.
      if (entry.tag === 'ac:task-list')
        return ITEM_INDENT + indentLines(renderTaskList(entry, nameOf), ITEM_INDENT)
      if (entry.tag !== 'ac:task') return []
      const status = findChild(entry, 'ac:task-status')
      // A task without a status counts as open.
      const isDone = status !== undefined && rawText(status).trim() === 'complete'
      const body = findChild(entry, 'ac:task-body')
      return taskLine('', isDone, body ? renderItem(body, nameOf).join('\n') : '')
    })
    .join('\n')
}

function tableRows(element: StorageElement, nameOf: NameOf): string[][] {
  return elements(element).flatMap(child => {
    // Goes down through tbody and the like until it meets a row, but never into a row, so a table
    // inside a cell adds no rows to the outer one.
    if (child.tag !== 'tr') return tableRows(child, nameOf)
    const cells = elements(child).filter(({ tag }) => tag === 'td' || tag === 'th')
    // The extra brackets keep the row whole, since flatMap takes off one level of arrays.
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
  // A tip without a title is headed by its name, as in "**tip:** x".
  if (body && PANELS.has(name)) return titledQuote(title ?? name, renderBlocks(body.children, nameOf))
  const header = `[macro: ${name}${title ? ` — ${title}` : ''}]`
  // Without a body, the name of an attached file says more than the macro's own name and replaces
  // it.
  return body ? `${header}\n\n${renderBlocks(body.children, nameOf)}` : (attachedFile(macro) ?? header)
}
