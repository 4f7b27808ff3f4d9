/*
 * Checks one property over many documents: double a letter in a text, render the result, merge
 * that markdown into the unchanged document, and the same doubling must come back with all else as
 * it was. `doubledLetters` supplies each changed document with its markdown, so no expected text
 * is written by hand. The merge runs through `mergeDescription`, first on small documents built
 * here, then on a sample from the demo's descriptions.
 */
import { expect, test } from 'vitest'
import { demoSite } from '../../../test/demo/data'
import type { AdfNode } from './adf'
import { adfToMarkdown } from './adfToMarkdown'
import { mergeDescription } from './mergeDescription'

const node = (type: string, attrs?: Record<string, unknown>, ...content: AdfNode[]): AdfNode => ({
  type,
  ...(attrs && { attrs }),
  content,
})
const text = (value: string, ...marks: (string | { type: string; attrs: Record<string, unknown> })[]) => ({
  type: 'text',
  text: value,
  ...(marks.length > 0 && { marks: marks.map(mark => (typeof mark === 'string' ? { type: mark } : mark)) }),
})
const paragraph = (...content: (AdfNode | string)[]) =>
  node('paragraph', undefined, ...content.map(child => (typeof child === 'string' ? text(child) : child)))
const item = (...content: AdfNode[]) => node('listItem', undefined, ...content)
/**
 * The markdown of a table shows no `colspan`, so it survives only if the cell itself is kept.
 */
const cell = (...content: AdfNode[]) => node('tableCell', { colspan: 2 }, ...content)
const task = (state: string, ...content: AdfNode[]) => node('taskItem', { localId: state, state }, ...content)
const lineBreak = { type: 'hardBreak' }
const red = { type: 'textColor', attrs: { color: '#ff0000' } }
const link = { type: 'link', attrs: { href: 'https://a.example/(b)' } }

/** What a document becomes when one of its letters is doubled, for every letter. */
function* doubledLetters(document: AdfNode) {
  // Gives the nodes themselves, not copies, so that writing to `found.text` below changes the
  // document.
  const textNodes = (inner: AdfNode): AdfNode[] =>
    inner.text ? [inner] : (inner.content ?? []).flatMap(textNodes)
  for (const found of textNodes(document)) {
    const before = found.text!
    // Only letters are doubled, since a doubled "*" or "|" could be meant as markdown. The places
    // come from `before`, so they hold while `found.text` changes.
    for (const { index, 0: letter } of before.matchAll(/\p{L}/gu)) {
      // At place 1 of "abc" this joins "a", "b" and "bc" to "abbc".
      found.text = before.slice(0, index) + letter + before.slice(index)
      // The clone keeps the doubled letter when the text is put back.
      const changed = { document: structuredClone(document), markdown: adfToMarkdown(document) }
      // Has to come before `yield`: the caller merges into this same document while the generator
      // waits, and must find it unchanged.
      found.text = before
      yield changed
    }
  }
}

test.each<[string, AdfNode[]]>([
  [
    'marks next to one another',
    [
      paragraph(
        ' See ',
        text('this ', 'strong'),
        text('page ', 'em', link),
        text('now ', 'strong', link),
        'or ',
        text('a', 'code'),
      ),
      paragraph(text('par', 'em'), 'tial ', text('un', 'strong'), text('done', red), ' 2*3*4 *x and `y'),
    ],
  ],
  ['lines', [paragraph('one', lineBreak, ' two', lineBreak, lineBreak, 'three  four ')]],
  [
    'lists',
    [
      node(
        'orderedList',
        { order: 3 },
        item(paragraph('a', lineBreak, 'b'), paragraph('c'), node('codeBlock', {}, text('- d\n\n  e\n'))),
        item(paragraph('f'), node('bulletList', undefined, item(paragraph(text('g', red))))),
      ),
    ],
  ],
  [
    'tables',
    [
      node(
        'table',
        { layout: 'wide' },
        node('tableRow', undefined, cell(paragraph('a | b'), paragraph('c')), cell(paragraph())),
      ),
      node(
        'table',
        undefined,
        node('tableRow', undefined, cell(node('bulletList', undefined, item(paragraph('d | e'))))),
      ),
    ],
  ],
  [
    'what holds others',
    [
      node('panel', { panelType: 'custom', panelColor: '#ffffff' }, paragraph('a'), paragraph('b')),
      node('blockquote', undefined, paragraph('c', lineBreak, 'd')),
      node('expand', { title: 'More' }, paragraph('e')),
      node(
        'layoutSection',
        undefined,
        node('layoutColumn', { width: 50 }, node('heading', { level: 2 }, text('f'))),
      ),
    ],
  ],
  [
    'tasks and decisions',
    [
      node(
        'taskList',
        { localId: '1' },
        task('TODO', text('a '), node('mention', { text: '@Mia' }), text(' b')),
        node('taskList', { localId: '2' }, task('DONE', text('c'))),
      ),
      node(
        'decisionList',
        { localId: '3' },
        node('decisionItem', { localId: '4', state: 'DECIDED' }, text('d')),
      ),
    ],
  ],
  ['text that looks like markdown', ['1. a', '- b', '# c', '> d', '| e |'].map(value => paragraph(value))],
])('a letter doubled in %s changes that letter and nothing else', (_, content) => {
  const document = node('doc', undefined, ...content)
  // Only `content` is compared, as the document built here has no `version`. The markdown is also
  // the message, so a failure shows which letter it was.
  for (const { document: changed, markdown } of doubledLetters(document))
    expect(mergeDescription(document, markdown).content, markdown).toEqual(changed.content)
})

test("so it does in the demo's descriptions", () => {
  for (const { description } of demoSite({ url: 'https://demo.example' }).issues) {
    // All pairs can be taken at once because each holds a clone and the description is whole again
    // afterwards. An issue without a description would throw in `textNodes`.
    const letters = [...doubledLetters(description!)]
    // Merges places 0, 40, 80 and so on, so even a short description is tested with its first
    // letter.
    for (const { document, markdown } of letters.filter((_, place) => place % 40 === 0))
      expect(mergeDescription(description, markdown)).toEqual(document)
  }
})
