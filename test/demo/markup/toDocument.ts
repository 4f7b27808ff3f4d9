/*
 * Turns the shorthand into a document in the Atlassian Document Format, the tree of nodes that
 * Jira uses for rich text. parseMarkup gives the blocks, each block becomes one node at the top,
 * and the pieces inside become text nodes with marks, or mentions. The helpers are nested in the
 * exported function so that a link deep in a list or table can still reach addressOf. A mention of
 * an unknown person throws, and then there is no document at all.
 */
import type { AdfNode } from '../../atlassian/siteData'
import { people } from '../people'
import { type Block, type List, type Piece, parseMarkup } from './parseMarkup'

/** A text of the demo as Jira keeps it. `addressOf` finds a Confluence page by its title. */
export function toDocument(text: string, addressOf: (title: string) => string): AdfNode {
  function pieceNode({ text, bold, italic, code, link, person }: Piece): AdfNode {
    // A mention is a node of its own and leaves before the marks are built, so bold or italic
    // around it has no effect here.
    if (person) {
      const mentioned = people.find(({ id }) => id === person)
      if (!mentioned) throw new Error(`The demo mentions @${person}, whom nobody knows.`)
      return { type: 'mention', attrs: { id: mentioned.accountId, text: `@${mentioned.name}` } }
    }
    // The format allows a code mark beside a link but not beside strong or em, so code within bold
    // is written as code only. A link counts as an address only if word characters and then "://"
    // begin it. "Review: passengers charged twice" has a colon but no slashes, and is looked up as
    // a title.
    const marks = [
      ...(link ? [{ type: 'link', attrs: { href: /^\w+:\/\//.test(link) ? link : addressOf(link) } }] : []),
      ...(code ? [{ type: 'code' }] : []),
      ...(bold && !code ? [{ type: 'strong' }] : []),
      ...(italic && !code ? [{ type: 'em' }] : []),
    ]
    return { type: 'text', text, ...(marks.length ? { marks } : {}) }
  }

  const paragraph = (pieces: Piece[]): AdfNode => ({ type: 'paragraph', content: pieces.map(pieceNode) })

  // The path makes the ids of tasks unique within a document and the same on every run. A task
  // list that is the third block gets "list-2", and its first task "list-2-0". A nested list takes
  // the path of the item that holds it.
  function listNode({ kind, items }: List, path: string): AdfNode {
    if (kind === 'tasks') {
      // A task holds its text directly, whereas an item of the other lists needs a paragraph
      // around it.
      const content = items.map(({ pieces, done }, index) => ({
        type: 'taskItem',
        attrs: { localId: `${path}-${index}`, state: done ? 'DONE' : 'TODO' },
        content: pieces.map(pieceNode),
      }))
      return { type: 'taskList', attrs: { localId: path }, content }
    }
    // Numbering starts at 1, whatever number the text began with, since the parser doesn't keep
    // it.
    return {
      type: kind === 'numbers' ? 'orderedList' : 'bulletList',
      ...(kind === 'numbers' ? { attrs: { order: 1 } } : {}),
      content: items.map(({ pieces, list }, index) => ({
        type: 'listItem',
        content: [paragraph(pieces), ...(list ? [listNode(list, `${path}-${index}`)] : [])],
      })),
    }
  }

  function blockNode(block: Block, index: number): AdfNode {
    switch (block.kind) {
      case 'paragraph':
        return paragraph(block.pieces)
      case 'heading':
        return { type: 'heading', attrs: { level: block.level }, content: block.pieces.map(pieceNode) }
      case 'quote':
        return { type: 'blockquote', content: [paragraph(block.pieces)] }
      case 'panel':
        return { type: 'panel', attrs: { panelType: block.tone }, content: [paragraph(block.pieces)] }
      case 'rule':
        return { type: 'rule' }
      case 'code': {
        // A fence without a language gives an empty string, and the attribute is then left out.
        const attrs = block.language ? { attrs: { language: block.language } } : {}
        return { type: 'codeBlock', ...attrs, content: [{ type: 'text', text: block.text }] }
      }
      case 'image': {
        const { alt, width, height } = block
        // The id is made from the description, so it stays the same between runs. 32 hex digits
        // are its first 16 bytes: for "Services and who talks to whom" that is "Services and who".
        // Images whose descriptions begin with the same 16 bytes share an id.
        const id = Buffer.from(alt).toString('hex').slice(0, 32)
        const media = { type: 'media', attrs: { type: 'file', id, collection: '', alt, width, height } }
        return { type: 'mediaSingle', attrs: { layout: 'center' }, content: [media] }
      }
      case 'table': {
        // The first row is the header, by its position alone: index 0 is falsy.
        const content = block.rows.map((cells, row) => ({
          type: 'tableRow',
          content: cells.map(pieces => ({
            type: row ? 'tableCell' : 'tableHeader',
            content: [paragraph(pieces)],
          })),
        }))
        return { type: 'table', attrs: { isNumberColumnEnabled: false, layout: 'default' }, content }
      }
      // Only lists are left here. A new kind of block without a case of its own would reach this
      // line and fail to type-check, as listNode takes a List.
      default:
        return listNode(block, `list-${index}`)
    }
  }

  return { type: 'doc', version: 1, content: parseMarkup(text).map(blockNode) }
}
