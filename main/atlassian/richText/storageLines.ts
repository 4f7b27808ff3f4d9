/*
 * Turns the nodes of one line into markdown, which renderLine trims at its ends. Each level passes
 * its siblings in order through renderInline, which keeps what is written so far, and
 * renderInlineNode picks the form by tag and goes back to renderInline for the children. Links and
 * macros have writers of their own, and nameOf goes along to all of them for the sake of mentions.
 * The block writer also takes attachedFile and macroParameter from here.
 */
import { isBlank } from '../../../shared/text/markdownLines'
import { renderExtension } from './editorNodes'
import { linkTarget, markBetweenBlanks as mark, touchesLetters } from './markdownParts'
import { attributeOf, type StorageElement, type StorageNode } from './parseStorage'
import { elements, findChild, rawText } from './storageElements'

/** Tells the name of the person behind an account. Pages have only the account ids of the people that they mention. */
export type NameOf = (accountId: string) => string | undefined

/** Writes the text of a block, without the white space at its ends. */
export function renderLine(nodes: readonly StorageNode[], nameOf: NameOf): string {
  return renderInline(nodes, nameOf).trim()
}

function renderInline(nodes: readonly StorageNode[], nameOf: NameOf): string {
  let written = ''
  nodes.forEach((node, place) => {
    // Emphasis is written here and not in renderInlineNode because it depends on the neighbours:
    // asterisks within a word would not be read as marks. With "a", an em of "b" and "c", the
    // letters touch and the result is "abc". A following element counts as no text.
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
      // A backtick in the text would end the code span early, so such text stays without marks.
      return mark(renderInline(children, nameOf), text => (text.includes('`') ? text : `\`${text}\``))
    case 's':
    case 'del':
      return mark(renderInline(children, nameOf), text => `~~${text}~~`)
    case 'br':
      return '\n'
    case 'a': {
      const href = attributeOf(node, 'href')
      // A link without text shows its address, and one without an address is only its text.
      const write = (text: string) => (href ? `[${text || href}](${linkTarget(href)})` : text)
      return mark(renderInline(children, nameOf), write)
    }
    case 'ac:link':
      return renderPageLink(node, nameOf)
    case 'ac:structured-macro':
    case 'ac:macro':
      return renderInlineMacro(node, nameOf)
    case 'ac:adf-extension':
      return renderExtension(node, content => renderInline(content, nameOf))
    case 'ac:placeholder':
      return ''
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
  // One blank at either end is kept, since it may be all that parts the link from the next word:
  // "the <home> " before "page" gives "the <home> page".
  if (!isBlank(raw)) return `${/^\s/.test(raw) ? ' ' : ''}${raw.trim()}${/\s$/.test(raw) ? ' ' : ''}`
  const user = findChild(link, 'ri:user')
  if (user) return `@${nameOf(attributeOf(user, 'ri:account-id') ?? '') ?? 'unknown'}`
  const page = findChild(link, 'ri:page')
  const title = page && attributeOf(page, 'ri:content-title')
  const target = title ? `[[${title}]]` : (attachedFile(link) ?? '')
  // A body without text can still write something, such as an emoticon. Only if it doesn't, the
  // target stands in.
  return mark(renderInline(body?.children ?? [], nameOf), text => text || target)
}

function collapse(text: string): string {
  // Blanks other than the plain space count too, so a line end or a no-break space becomes a space
  // even when it stands alone.
  return /\s\s|[^\S ]/.test(text) ? text.replace(/\s+/g, ' ') : text
}

/** Writes a macro that stands in a line, as what people see of it there. */
function renderInlineMacro(macro: StorageElement, nameOf: NameOf): string {
  const name = attributeOf(macro, 'ac:name')
  if (name === 'status') {
    const title = macroParameter(macro, 'title')
    return title ? `[${title}]` : ''
  }
  if (name === 'jira') return macroParameter(macro, 'key') ?? ''
  const text = findChild(macro, 'ac:plain-text-body')
  if (text) return rawText(text)
  const body = findChild(macro, 'ac:rich-text-body')
  return body ? renderInline(body.children, nameOf) : (attachedFile(macro) ?? '')
}

/** The file that a link leads to, or that a macro shows. */
export function attachedFile(element: StorageElement): string | undefined {
  // A link holds its attachment directly, a macro within a parameter. As findChild looks one level
  // down only, the parameters are searched as well.
  const holders = [element, ...elements(element).filter(({ tag }) => tag === 'ac:parameter')]
  const file = holders.map(holder => findChild(holder, 'ri:attachment')).find(Boolean)
  const name = file && attributeOf(file, 'ri:filename')
  return name && `[attachment: ${name}]`
}

export function macroParameter(macro: StorageElement, name: string): string | undefined {
  const parameter = elements(macro).find(
    child => child.tag === 'ac:parameter' && attributeOf(child, 'ac:name') === name,
  )
  // A blank value counts as missing, so that callers can fall back with ?? to a name or a default.
  return (parameter && rawText(parameter).trim()) || undefined
}
