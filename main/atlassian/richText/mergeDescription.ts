import { isBlank, splitLines } from '../../../shared/text/markdownLines'
import { type AdfDocument, type AdfNode, childNodes } from './adf'
import { adfNodeToMarkdown } from './adfToMarkdown'
import { editTexts } from './editTexts'
import { findUntouched } from './findUntouched'
import { keepUnchanged } from './keepUnchanged'
import { markdownToAdf } from './markdownToAdf'
import { NamedNodes } from './NamedNodes'

/**
 * Makes the document for a text that the user edited as markdown, which can't hold all that a document has. So every
 * node at the top stays as it is when its markdown still stands in the text. In the others, a correction goes into the
 * very text that it was made in. Whatever is more than that is converted, and keeps of the former nodes what still
 * reads the same.
 */
export function mergeDescription(document: unknown, markdown: string): AdfDocument {
  if (isBlank(markdown)) return markdownToAdf('')
  const lines = splitLines(markdown)
  const nodes = childNodes(document) as AdfNode[]
  const texts = nodes.map(node => splitLines(adfNodeToMarkdown(node)).join('\n').trim())
  const content: AdfNode[] = []
  let line = 0
  let node = 0
  const writeUpTo = (nextLine: number, nextNode: number) => {
    const written = lines.slice(line, nextLine).join('\n')
    const replaced = nodes.slice(node, nextNode)
    content.push(...replaceNodes(replaced, texts.slice(node, nextNode), written))
  }
  for (const untouched of findUntouched(texts, lines)) {
    writeUpTo(untouched.start, untouched.node)
    content.push(nodes[untouched.node]!)
    line = untouched.end
    node = untouched.node + 1
  }
  writeUpTo(lines.length, nodes.length)
  return { type: 'doc', version: 1, content }
}

/** What a stretch of nodes becomes for which something else is written now. `texts` are their own. */
function replaceNodes(replaced: AdfNode[], texts: string[], written: string): AdfNode[] {
  if (isBlank(written)) return withUnseen([], replaced, texts)
  const corrected = editTexts(replaced, written)
  if (corrected) return corrected
  const lines = splitLines(written)
  const titleLine = (place: number) => lines.lastIndexOf(splitLines(texts[place]!)[0]!)
  const fold = replaced.findLastIndex(({ type }, place) => type === 'expand' && titleLine(place) >= 0)
  if (fold < 0) return convert(replaced, texts, written)
  // A fold begins at its title, whatever was changed before it.
  const title = titleLine(fold)
  return [
    ...replaceNodes(replaced.slice(0, fold), texts.slice(0, fold), lines.slice(0, title).join('\n')),
    ...replaceFold(replaced.slice(fold), texts.slice(fold), lines.slice(title)),
  ]
}

/** Keeps what is written under the title of a fold within it, unless text that followed the fold was changed as well. */
function replaceFold(replaced: AdfNode[], texts: string[], lines: string[]): AdfNode[] {
  if (texts.slice(1).some(Boolean)) return convert(replaced, texts, lines.join('\n'))
  const [fold] = replaced
  const { content } = mergeDescription(fold, lines.slice(1).join('\n'))
  return withUnseen([{ ...fold!, content }], replaced, texts)
}

function convert(replaced: AdfNode[], texts: string[], written: string): AdfNode[] {
  const seen = replaced.filter((_, place) => texts[place])
  const { content } = markdownToAdf(written, new NamedNodes(replaced))
  return withUnseen(keepUnchanged({ type: 'doc' }, seen, content), replaced, texts)
}

/**
 * Puts the nodes without text back between the new blocks. The user never saw them, so they stay: each after as many
 * blocks as there were nodes with text before it.
 */
function withUnseen(blocks: AdfNode[], replaced: AdfNode[], texts: string[]): AdfNode[] {
  const seen = texts.filter(Boolean).length
  const content: AdfNode[] = []
  let seenBefore = 0
  let written = 0
  replaced.forEach((node, place) => {
    if (texts[place]) {
      seenBefore += 1
      return
    }
    const before = seenBefore > 0 && seenBefore === seen ? blocks.length : seenBefore
    content.push(...blocks.slice(written, before), node)
    written = Math.max(written, before)
  })
  return [...content, ...blocks.slice(written)]
}
