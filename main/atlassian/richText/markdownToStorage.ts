/*
 * Writes Confluence's storage format in two layers. Blocks from parseMarkdownBlocks go through
 * writeBlock, which is called again for the blocks inside quotes and list items. The text of a
 * block goes through writeText, which finds the inline forms and nests them in the same manner.
 * Neither element nor macro escapes its content, so what they are given must be storage already.
 */
import { findInlineForms, type InlineForm } from '../../../shared/text/findInlineForms'
import { isWebAddress } from '../../../shared/text/isWebAddress'
import {
  type MarkdownBlock,
  type MarkdownTask,
  parseMarkdownBlocks,
} from '../../../shared/text/parseMarkdownBlocks'
import { withoutControlCharacters } from './markdownParts'

/** Turns markdown into the body of a Confluence page. */
export function markdownToStorage(markdown: string): string {
  return parseMarkdownBlocks(withoutControlCharacters(markdown)).map(writeBlock).join('')
}

/** Confluence's names for panels that it doesn't have by these names, but in these colours. */
const PANELS: Record<string, string> = { error: 'warning', success: 'tip' }

function writeBlock(block: MarkdownBlock): string {
  switch (block.type) {
    case 'paragraph':
      return element('p', writeText(block.text))
    case 'heading':
      return element(`h${block.level}`, writeText(block.text))
    case 'code':
      return writeCode(block.text, block.language)
    case 'rule':
      return '<hr/>'
    case 'quote': {
      const { panel, blocks } = block
      const content = blocks.map(writeBlock).join('')
      return panel
        ? macro(PANELS[panel] ?? panel, element('ac:rich-text-body', content))
        : element('blockquote', content)
    }
    case 'bullets':
      return element('ul', block.items.map(writeItem).join(''))
    case 'numbers': {
      // A list that begins at 4 gets start="4", one that begins at 1 gets no attribute.
      const start = block.start === 1 ? '' : ` start="${block.start}"`
      return `<ol${start}>${block.items.map(writeItem).join('')}</ol>`
    }
    case 'tasks':
      return element('ac:task-list', block.items.map(writeTask).join(''))
    case 'table': {
      const row = (cells: readonly string[], tag: string) =>
        element('tr', cells.map(cell => element(tag, element('p', writeText(cell)))).join(''))
      const rows = [row(block.header, 'th'), ...block.rows.map(cells => row(cells, 'td'))]
      return element('table', element('tbody', rows.join('')))
    }
  }
}

function element(tag: string, content: string): string {
  return `<${tag}>${content}</${tag}>`
}

function macro(name: string, content: string): string {
  return `<ac:structured-macro ac:name="${name}">${content}</ac:structured-macro>`
}

function writeCode(code: string, language: string | undefined): string {
  if (!language) return element('pre', escapeXml(code))
  const parameter = `<ac:parameter ac:name="language">${escapeXml(language)}</ac:parameter>`
  // A CDATA section ends at the first "]]>", so the code is split there: for "a[b[0]]>1" one
  // section ends behind "]]" and the next begins with ">1".
  const text = code.replaceAll(']]>', ']]]]><![CDATA[>')
  return macro('code', `${parameter}<ac:plain-text-body><![CDATA[${text}]]></ac:plain-text-body>`)
}

/** Writes an item of a list. If it has only one text, that needs no paragraph. */
function writeItem(blocks: readonly MarkdownBlock[]): string {
  const [first, ...others] = blocks
  // A second paragraph needs the first to be one too, or the two texts would run together. An item
  // without blocks also ends here and becomes an empty element.
  if (first?.type !== 'paragraph' || others.some(({ type }) => type === 'paragraph'))
    return element('li', blocks.map(writeBlock).join(''))
  return element('li', writeText(first.text) + others.map(writeBlock).join(''))
}

function writeTask({ isDone, blocks }: MarkdownTask, place: number): string {
  // Paragraphs of a task become lines of one text, since writeText turns the line break between
  // them into a break element. Nested task lists follow behind that text.
  const lines = blocks.flatMap(block => (block.type === 'paragraph' ? [block.text] : []))
  const nested = blocks.filter(({ type }) => type === 'tasks').map(writeBlock)
  const body = element('ac:task-body', writeText(lines.join('\n')) + nested.join(''))
  const status = element('ac:task-status', isDone ? 'complete' : 'incomplete')
  return element('ac:task', element('ac:task-id', String(place + 1)) + status + body)
}

function writeText(text: string): string {
  return writeForms(findInlineForms(text))
}

const TAGS = { strong: 'strong', emphasis: 'em', strike: 'del' }

function writeForms(forms: readonly InlineForm[]): string {
  return forms
    .map(form => {
      switch (form.type) {
        case 'text':
          // Escaping comes first, or the break elements put in here would be escaped as well.
          return escapeXml(form.text).replaceAll('\n', '<br/>')
        case 'code':
          return element('code', escapeXml(form.text))
        case 'card':
          return link(form.text, escapeXml(form.text))
        case 'link': {
          // The label is storage from here on and must not be escaped again. A target that is no
          // web address leaves the brackets as text, yet marks inside the label still count.
          const label = writeForms(form.content)
          return isWebAddress(form.target)
            ? link(form.target, label)
            : `[${label}](${escapeXml(form.target)})`
        }
        default:
          return element(TAGS[form.type], writeForms(form.content))
      }
    })
    .join('')
}

function link(target: string, label: string): string {
  return `<a href="${escapeXml(target)}">${label}</a>`
}

function escapeXml(text: string): string {
  // The ampersand goes first. Otherwise the "&lt;" made from "<" would become "&amp;lt;".
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
}
