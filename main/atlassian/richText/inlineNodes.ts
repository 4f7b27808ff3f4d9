/*
 * Flattens the nested forms of one text into a row of Jira nodes. The walk goes down through links
 * and emphasis, gathers marks on the way and puts them on the texts at the bottom. `named` is
 * asked in reading order, which decides the node that a repeated name gets.
 */
import { findInlineForms, type InlineForm } from '../../../shared/text/findInlineForms'
import { isWebAddress } from '../../../shared/text/isWebAddress'
import { type AdfMark, type AdfNode, textNodes } from './adf'
import type { NamedNodes } from './NamedNodes'

const MARKS = { strong: 'strong', emphasis: 'em', strike: 'strike' }

/** Turns the text of one block into Jira's nodes. */
export function inlineNodes(text: string, named: NamedNodes): AdfNode[] {
  return writeForms(findInlineForms(text), [], named)
}

/** Writes parts of a text with the `marks` around them, of which the innermost comes first. */
function writeForms(forms: readonly InlineForm[], marks: readonly AdfMark[], named: NamedNodes): AdfNode[] {
  return forms.flatMap(form => {
    switch (form.type) {
      case 'text':
        return writeText(form.text, marks, named)
      case 'code':
        // Jira takes no other mark beside that of code than a link.
        return writeLines(form.text, [{ type: 'code' }, ...marks.filter(({ type }) => type === 'link')])
      case 'card': {
        // The angle brackets go back on because names are looked up as markdown writes them. A
        // string in return means no known node, so a new card is made.
        const card = named.cutInline(`<${form.text}>`)[0]!
        return [typeof card === 'string' ? { type: 'inlineCard', attrs: { url: form.text } } : card]
      }
      case 'link': {
        const { target, content } = form
        // A target that is neither known nor a web address, such as "../b", leaves the brackets as
        // text, while the content keeps its own marks.
        const known =
          named.link(target) ?? (isWebAddress(target) && { type: 'link', attrs: { href: target } })
        if (known) return writeForms(content, [known, ...marks], named)
        return [
          ...textNodes('[', marks),
          ...writeForms(content, marks, named),
          ...textNodes(`](${target})`, marks),
        ]
      }
      default:
        // The new mark goes in front: in "**a *b***" the "b" gets em, then strong.
        return writeForms(form.content, [{ type: MARKS[form.type] }, ...marks], named)
    }
  })
}

function writeText(text: string, marks: readonly AdfMark[], named: NamedNodes): AdfNode[] {
  // Known nodes go in as they are, without the surrounding marks.
  return named
    .cutInline(text)
    .flatMap(piece => (typeof piece === 'string' ? writeLines(piece, marks) : [piece]))
}

function writeLines(text: string, marks: readonly AdfMark[]): AdfNode[] {
  return text
    .split('\n')
    .flatMap((line, place) => [...(place > 0 ? [{ type: 'hardBreak' }] : []), ...textNodes(line, marks)])
}
