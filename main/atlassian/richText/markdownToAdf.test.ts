import { expect, test } from 'vitest'
import { markdownToAdf } from './markdownToAdf'

const text = (value: string) => ({ type: 'text', text: value })
const paragraph = (...lines: string[]) => ({
  type: 'paragraph',
  content: lines.flatMap((line, place) => (place ? [{ type: 'hardBreak' }, text(line)] : [text(line)])),
})
const heading = (level: number, ...content: object[]) => ({ type: 'heading', attrs: { level }, content })
const code = (...content: object[]) => ({ type: 'codeBlock', content })
const item = (...content: object[]) => ({ type: 'listItem', content })
const bullets = (...content: object[]) => ({ type: 'bulletList', content })
const numbers = (...content: object[]) => ({ type: 'orderedList', attrs: { order: 1 }, content })
const quote = (...content: object[]) => ({ type: 'blockquote', content })

test.each<[string, string, object[]]>([
  ['no text', ' \n', [paragraph()]],
  ['marks as characters', 'a **b** [c](https://d.example)', [paragraph('a **b** [c](https://d.example)')]],
  ['lines and paragraphs', 'a\r\n b \r\n\r\nc', [paragraph('a', ' b '), paragraph('c')]],
  ['headings', '## a\n# \n####### b', [heading(2, text('a')), heading(1), paragraph('####### b')]],
  ['rules', '---\n*** \n- - -', [{ type: 'rule' }, { type: 'rule' }, bullets(item(paragraph('- -')))]],
  [
    'code with its language',
    '```js\na\n\n# b\n```  \nc',
    [{ ...code(text('a\n\n# b')), attrs: { language: 'js' } }, paragraph('c')],
  ],
  [
    'code without one',
    '``` js\n```\n```\n\n```\n```\nnever closed',
    [code(), code(), code(text('never closed'))],
  ],
  ['a list with one number as numbered', '- a\n5. b', [numbers(item(paragraph('a')), item(paragraph('b')))]],
  [
    'nested lists',
    '1. a\n  - b\n    - c\n  - \n2. d\ne',
    [
      numbers(
        item(paragraph('a'), bullets(item(paragraph('b'), bullets(item(paragraph('c')))), item(paragraph()))),
        item(paragraph('d')),
      ),
      paragraph('e'),
    ],
  ],
  [
    'lists nested by three or four blanks',
    '1. a\n   - b\n   - c\n2. d\n    - e\n        - f\n    - g',
    [
      numbers(
        item(paragraph('a'), bullets(item(paragraph('b')), item(paragraph('c')))),
        item(
          paragraph('d'),
          bullets(item(paragraph('e'), bullets(item(paragraph('f')))), item(paragraph('g'))),
        ),
      ),
    ],
  ],
  [
    'lines of an item as its paragraphs',
    '  - a\n    more\n- b\n  - c\n    inner\n  outer',
    [
      bullets(
        item(paragraph('a'), paragraph('more')),
        item(paragraph('b'), bullets(item(paragraph('c'), paragraph('inner'))), paragraph('outer')),
      ),
    ],
  ],
  ['no other markers', '+ a\n1) b\n-', [paragraph('+ a', '1) b', '-')]],
  [
    'a quote with only what Jira lets in',
    '> # a\n>---\n> > b\n> > > c\n> - d\n> ```\n> e\n> ```',
    [
      quote(
        paragraph('a'),
        paragraph('---'),
        paragraph('b'),
        paragraph('c'),
        bullets(item(paragraph('d'))),
        code(text('e')),
      ),
    ],
  ],
  ['empty quotes', '>\n\n> >', [quote(paragraph()), quote(paragraph())]],
])('reads %s', (_, markdown, content) => {
  expect(markdownToAdf(markdown)).toEqual({ type: 'doc', version: 1, content })
})

test('a line of nothing but quote marks is read without harm', () => {
  expect(markdownToAdf(`${'>'.repeat(50_000)} a`).content).toEqual([quote(paragraph('a'))])
})
