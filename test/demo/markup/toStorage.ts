import { people } from '../people'
import { type Block, type List, type Piece, parseMarkup } from './parseMarkup'

/**
 * The ampersand has to go first. After the others it would also change the ampersands of the
 * entities they have just put in, and readers would see the entity in place of the sign.
 */
const escapeText = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

function inline(pieces: Piece[]): string {
  const write = ({ text, bold, italic, code, link, person }: Piece) => {
    // Without a person nothing is found, and the text of the piece is used. A mention becomes the
    // plain name, as its own text is empty. Escaping comes before any element is put around it, so
    // those elements stay intact.
    let written = escapeText(people.find(({ id }) => id === person)?.name ?? text)
    if (code) written = `<code>${written}</code>`
    if (bold) written = `<strong>${written}</strong>`
    if (italic) written = `<em>${written}</em>`
    if (!link) return written
    // A link without a scheme leads to another page, by its title.
    return /^\w+:\/\//.test(link)
      ? `<a href="${escapeText(link)}">${written}</a>`
      : `<ac:link><ri:page ri:content-title="${escapeText(link)}"/><ac:link-body>${written}</ac:link-body></ac:link>`
  }
  return pieces.map(write).join('')
}

function list({ kind, items }: List): string {
  if (kind === 'tasks') {
    // Task ids count from 1 within each list, so the third task has id 3.
    const tasks = items.map(
      ({ pieces, done }, index) =>
        `<ac:task><ac:task-id>${index + 1}</ac:task-id><ac:task-status>${done ? 'complete' : 'incomplete'}</ac:task-status>` +
        `<ac:task-body>${inline(pieces)}</ac:task-body></ac:task>`,
    )
    return `<ac:task-list>${tasks.join('')}</ac:task-list>`
  }
  const tag = kind === 'numbers' ? 'ol' : 'ul'
  // A nested list goes inside its item, after the paragraph, and may be of another kind.
  const written = items.map(
    item => `<li><p>${inline(item.pieces)}</p>${item.list ? list(item.list) : ''}</li>`,
  )
  return `<${tag}>${written.join('')}</${tag}>`
}

function block(one: Block): string {
  switch (one.kind) {
    case 'paragraph':
      return `<p>${inline(one.pieces)}</p>`
    case 'heading':
      return `<h${one.level}>${inline(one.pieces)}</h${one.level}>`
    case 'quote':
      return `<blockquote><p>${inline(one.pieces)}</p></blockquote>`
    // The tone is used as the name of the macro. That works because the parser lets through only
    // info, note, tip and warning, and Confluence has a macro for each.
    case 'panel':
      return `<ac:structured-macro ac:name="${one.tone}"><ac:rich-text-body><p>${inline(one.pieces)}</p></ac:rich-text-body></ac:structured-macro>`
    case 'rule':
      return '<hr/>'
    // The code is not escaped, because entities aren't decoded inside a CDATA section: an escaped
    // sign would be shown as its entity.
    case 'code':
      return `<ac:structured-macro ac:name="code"><ac:parameter ac:name="language">${one.language}</ac:parameter><ac:plain-text-body><![CDATA[${one.text}]]></ac:plain-text-body></ac:structured-macro>`
    // Refers to a file attached to the page and named after the description, with ".png" added.
    // Changing the description therefore changes which file is meant. The size from the text isn't
    // used.
    case 'image':
      return `<ac:image ac:alt="${escapeText(one.alt)}"><ri:attachment ri:filename="${escapeText(one.alt)}.png"/></ac:image>`
    case 'table': {
      const rows = one.rows.map((cells, row) => {
        const tag = row ? 'td' : 'th'
        return `<tr>${cells.map(pieces => `<${tag}><p>${inline(pieces)}</p></${tag}>`).join('')}</tr>`
      })
      return `<table><tbody>${rows.join('')}</tbody></table>`
    }
    default:
      return list(one)
  }
}

/** A text of the demo as Confluence keeps it. */
export function toStorage(text: string): string {
  return parseMarkup(text).map(block).join('')
}
