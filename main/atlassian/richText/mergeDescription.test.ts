import { describe, expect, test } from 'vitest'
import { adfToMarkdown } from './adfToMarkdown'
import { mergeDescription } from './mergeDescription'

const text = (value: string, ...marks: object[]) => ({
  type: 'text',
  text: value,
  ...(marks.length > 0 && { marks }),
})
const plain = (value: string) => ({ type: 'paragraph', content: [text(value)] })
const rich = (value: string) => ({ type: 'paragraph', content: [text(value, { type: 'textColor' })] })
const image = (id: string) => ({
  type: 'mediaSingle',
  attrs: { layout: 'center' },
  content: [{ type: 'media', attrs: { id, type: 'file', collection: '' } }],
})
const mention = {
  type: 'paragraph',
  content: [text('Ask '), { type: 'mention', attrs: { id: '5b10', text: '@Mia' } }],
}
const cell = (value: string) => ({ type: 'tableCell', attrs: { background: '#fff' }, content: [rich(value)] })
const table = { type: 'table', content: [{ type: 'tableRow', content: [cell('a'), cell('b')] }] }
const empty = { type: 'paragraph', content: [] }
const expand = { type: 'expand', attrs: { title: 'Log' }, content: [rich('a'), rich('b')] }
const code = (value: string) => ({ type: 'codeBlock', content: [text(value)] })

interface Case {
  name: string
  before: object[]
  /** The text as the user leaves it. Given a function, what it makes of the document's own markdown. */
  edit: string | ((markdown: string) => string)
  after: object[]
}

test.each<Case>([
  {
    name: 'a mended typo leaves image, table and mention alone',
    before: [rich('Teh plan'), image('1'), table, mention],
    edit: markdown => markdown.replace('Teh', 'The'),
    after: [plain('The plan'), image('1'), table, mention],
  },
  {
    name: 'text comes in between',
    before: [image('1'), image('2')],
    edit: '[attachment]\n\nNew\n\n- one\n\n[attachment]\r\n\r\nend',
    after: [
      image('1'),
      plain('New'),
      { type: 'bulletList', content: [{ type: 'listItem', content: [plain('one')] }] },
      image('2'),
      plain('end'),
    ],
  },
  {
    name: 'removed text removes its nodes only',
    before: [rich('a'), image('1'), rich('b'), image('2'), rich('c')],
    edit: 'a\n\nb\n\n[attachment]\n\nc',
    after: [rich('a'), rich('b'), image('2'), rich('c')],
  },
  {
    name: 'of a changed order, the longest run stays',
    before: [rich('a'), rich('b'), rich('c'), rich('d')],
    edit: 'd\n\na\n\nb\n\nc',
    after: [plain('d'), rich('a'), rich('b'), rich('c')],
  },
  {
    name: 'the same text twice stays twice, and a third time is new',
    before: [rich('same'), rich('same')],
    edit: 'same\n\nsame\n\nsame',
    after: [rich('same'), rich('same'), plain('same')],
  },
  {
    name: 'a node counts only as whole lines between empty ones',
    before: [rich('a'), rich('b'), rich('c')],
    edit: 'a\nb\n\nc!',
    after: [{ type: 'paragraph', content: [text('a'), { type: 'hardBreak' }, text('b')] }, plain('c!')],
  },
  {
    name: 'a node with empty lines in it stays whole',
    before: [rich('x'), expand, code('a\n\n\nb')],
    edit: markdown => markdown.replace('x', 'y'),
    after: [plain('y'), expand, code('a\n\n\nb')],
  },
  {
    name: 'white space at the ends of the document is no change',
    before: [rich(' a'), rich('b ')],
    edit: markdown => `${markdown}\n`,
    after: [rich(' a'), rich('b ')],
  },
  {
    name: 'nodes that the user never saw stay in their places',
    before: [empty, rich('a'), empty, rich('b'), empty, rich('c')],
    edit: 'A\n\nB\n\nc',
    after: [empty, plain('A'), empty, plain('B'), empty, rich('c')],
  },
  {
    name: 'unseen nodes outlast the text around them',
    before: [rich('a'), empty, rich('b')],
    edit: 'new',
    after: [plain('new'), empty],
  },
  { name: 'an emptied text empties all', before: [image('1'), empty], edit: ' \n', after: [empty] },
  {
    name: 'text put between fences becomes code',
    before: [rich('a'), rich('b'), rich('c'), rich('d')],
    edit: '```\na\n\nb\n\nc\n```\n\nd',
    after: [code('a\n\nb\n\nc'), rich('d')],
  },
  {
    name: 'a forgotten closing fence swallows nothing that stood there',
    before: [code('```\nx'), image('1')],
    edit: markdown => `\`\`\`\nnew\n\n${markdown}`,
    after: [code('new\n'), code('```\nx'), image('1')],
  },
])('$name', ({ before, edit, after }) => {
  const document = { type: 'doc', version: 1, content: before }
  const edited = typeof edit === 'string' ? edit : edit(adfToMarkdown(document))
  expect(mergeDescription(document, edited)).toEqual({ type: 'doc', version: 1, content: after })
})

describe('without a document yet', () => {
  test.each([null, undefined, { type: 'doc', version: 1, content: [] }])('%j', document => {
    expect(mergeDescription(document, 'a')).toEqual({ type: 'doc', version: 1, content: [plain('a')] })
  })
})

test('thousands of equal paragraphs are no trouble', () => {
  const same = Array.from({ length: 8000 }, () => rich('same'))
  const { content } = mergeDescription({ content: same }, `new\n\n${'same\n\n'.repeat(same.length)}`)
  expect(content).toEqual([plain('new'), ...same])
})
