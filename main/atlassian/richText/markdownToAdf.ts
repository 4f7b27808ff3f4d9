/*
 * Parses markdown into blocks and writes each as nodes of Jira's document format. Blocks that hold
 * others call `writeBlock` again with the place they make, because the place decides what may
 * stand there. Texts end in `inlineNodes`, or first in `writeParagraph` where a known block node
 * may cut them. One `named` is shared by the whole run and gives its nodes out in document order,
 * so the order of the calls matters.
 */
import { randomUUID } from 'node:crypto'
import {
  type MarkdownBlock,
  type MarkdownTask,
  parseMarkdownBlocks,
} from '../../../shared/text/parseMarkdownBlocks'
import type { AdfDocument, AdfNode } from './adf'
import { inlineNodes } from './inlineNodes'
import { withoutControlCharacters } from './markdownParts'
import { NamedNodes, type Place } from './NamedNodes'

/**
 * Turns markdown into a document for Jira, which refuses every document with one node in a wrong place. `named` holds
 * the nodes of an earlier document that the text may name.
 */
export function markdownToAdf(markdown: string, named = new NamedNodes()): AdfDocument {
  // Cleaning comes before parsing, so that no text, code or attribute can still hold such a
  // character. Tabs and line breaks stay.
  const blocks = parseMarkdownBlocks(withoutControlCharacters(markdown))
  const content = blocks.flatMap(block => writeBlock(block, 'page', named))
  return { type: 'doc', version: 1, content: orEmptyParagraph(content) }
}

function orEmptyParagraph(nodes: AdfNode[]): AdfNode[] {
  return nodes.length > 0 ? nodes : [{ type: 'paragraph', content: [] }]
}

function writeBlock(block: MarkdownBlock, place: Place, named: NamedNodes): AdfNode[] {
  // Inside an item the place is "item", whatever holds the list, so a list of decisions in there
  // stays a bullet list.
  const writeItem = (blocks: readonly MarkdownBlock[]) => ({
    type: 'listItem',
    content: blocks.flatMap(inner => writeBlock(inner, 'item', named)),
  })
  switch (block.type) {
    case 'paragraph':
      return writeParagraph(block.text, place, named)
    case 'heading':
      return [{ type: 'heading', attrs: { level: block.level }, content: inlineNodes(block.text, named) }]
    case 'code': {
      const { language, text } = block
      // Code without text gets empty content instead of a text node with an empty string.
      const content = text ? [{ type: 'text', text }] : []
      return [{ type: 'codeBlock', ...(language && { attrs: { language } }), content }]
    }
    case 'rule':
      return [{ type: 'rule' }]
    case 'quote': {
      // The two differ for what is inside: a panel can hold a decision list, while in a plain
      // quote the same lines become bullets.
      const inside = block.panel ? 'panel' : 'quote'
      const content = orEmptyParagraph(block.blocks.flatMap(inner => writeBlock(inner, inside, named)))
      if (!block.panel) return [{ type: 'blockquote', content }]
      return [{ type: 'panel', attrs: { panelType: block.panel }, content }]
    }
    case 'bullets': {
      // Elsewhere the items stay bullets and keep "(decision) " as part of their text.
      const decisions = place === 'page' || place === 'panel' ? readDecisions(block.items) : undefined
      if (decisions) return [writeDecisions(decisions, named)]
      return [{ type: 'bulletList', content: block.items.map(writeItem) }]
    }
    case 'numbers':
      return [{ type: 'orderedList', attrs: { order: block.start }, content: block.items.map(writeItem) }]
    case 'tasks': {
      // One task can give several nodes, since the lists under it become its siblings.
      const content = block.items.flatMap(task => writeTask(task, named))
      return [{ type: 'taskList', attrs: { localId: randomUUID() }, content }]
    }
    case 'table': {
      const content = [block.header, ...block.rows].map((cells, row) => writeRow(cells, row === 0, named))
      return [{ type: 'table', content }]
    }
  }
}

/** A picture can't stand in a line, so the text before and after it becomes a paragraph each. */
function writeParagraph(text: string, place: Place, named: NamedNodes): AdfNode[] {
  const pieces = named.cutBlocks(text, place)
  return pieces.flatMap(piece => {
    if (typeof piece !== 'string') return [piece]
    // Blanks beside a cut are dropped, and a piece with nothing else disappears. A text that was
    // not cut stays as it is, even when empty, so an empty table cell still gets its paragraph.
    const own = pieces.length > 1 ? piece.trim() : piece
    return own || pieces.length === 1 ? [{ type: 'paragraph', content: inlineNodes(own, named) }] : []
  })
}

const DECISION = '(decision) '

/** The texts of a list's decisions. Nothing when an item is something else. */
function readDecisions(items: readonly MarkdownBlock[][]): string[] | undefined {
  // An item with a second block, or with something other than a paragraph, counts as an empty
  // text. That fails the test below, so a single such item keeps the whole list as bullets.
  const texts = items.map(([first, second]) => (first?.type === 'paragraph' && !second ? first.text : ''))
  return texts.every(text => text.startsWith(DECISION))
    ? texts.map(text => text.slice(DECISION.length))
    : undefined
}

function writeDecisions(texts: readonly string[], named: NamedNodes): AdfNode {
  const content = texts.map(text => ({
    type: 'decisionItem',
    attrs: { localId: randomUUID(), state: 'DECIDED' },
    content: inlineNodes(text, named),
  }))
  return { type: 'decisionList', attrs: { localId: randomUUID() }, content }
}

/** Writes a task. In Jira it holds one text, and the tasks under it follow it in a list of their own. */
function writeTask({ isDone, blocks }: MarkdownTask, named: NamedNodes): AdfNode[] {
  // Paragraphs are joined by line breaks, which `inlineNodes` turns into hard breaks: "c" with "d"
  // under it becomes one task with a break between them.
  const lines = blocks.flatMap(block => (block.type === 'paragraph' ? [block.text] : []))
  const attrs = { localId: randomUUID(), state: isDone ? 'DONE' : 'TODO' }
  // The task's own text is written before the tasks under it, so that names are given out in
  // reading order.
  return [
    { type: 'taskItem', attrs, content: inlineNodes(lines.join('\n'), named) },
    ...blocks.filter(({ type }) => type === 'tasks').flatMap(inner => writeBlock(inner, 'item', named)),
  ]
}

function writeRow(cells: readonly string[], isHeader: boolean, named: NamedNodes): AdfNode {
  const type = isHeader ? 'tableHeader' : 'tableCell'
  return {
    type: 'tableRow',
    content: cells.map(cell => ({ type, content: writeParagraph(cell, 'cell', named) })),
  }
}
