/*
 * Checks which parts of a document outlive an edit of its markdown. Each case turns a document
 * into markdown, changes that or replaces it, and compares the whole merged content. The nodes
 * built here carry things that markdown can't hold, such as colours and ids, so their presence in
 * the result shows that a former node was kept, and their absence that the text was converted
 * anew. The last tests merge without a former document, with very many equal nodes, and with
 * random changes.
 */
import { describe, expect, test } from 'vitest'
import { Dice } from '../../../test/atlassian/dice'
import { checkDocument } from '../../../test/atlassian/documents/checkDocument'
import { demoSite } from '../../../test/demo/data'
import { adfToMarkdown } from './adfToMarkdown'
import { mergeDescription } from './mergeDescription'

/**
 * The key for marks is left out when there are none, as in the texts that markdownToAdf makes.
 */
const text = (value: string, ...marks: object[]) => ({
  type: 'text',
  text: value,
  ...(marks.length > 0 && { marks }),
})
const paragraph = (...content: object[]) => ({ type: 'paragraph', content })
/**
 * What a newly written paragraph looks like. A case expects this where nothing of a former node
 * may be taken over.
 */
const plain = (value: string) => paragraph(text(value))
/**
 * Reads the same as plain in markdown, since a text colour has no marks there. If a case expects
 * rich, the former text must have been kept or corrected in place.
 */
const rich = (value: string) => ({ type: 'paragraph', content: [text(value, { type: 'textColor' })] })
/**
 * Both images of a case read "[attachment]", so only the id tells which of them was kept.
 */
const image = (id: string) => ({
  type: 'mediaSingle',
  attrs: { layout: 'center' },
  content: [{ type: 'media', attrs: { id, type: 'file', collection: '' } }],
})
const mention = {
  type: 'paragraph',
  content: [text('Ask '), { type: 'mention', attrs: { id: '5b10', text: '@Mia' } }],
}
/**
 * The background belongs to the cell and the colour to its text, so a case can tell whether both
 * were kept or the cell alone.
 */
const cell = (value: string, attrs = {}) => ({
  type: 'tableCell',
  attrs: { background: '#fff', ...attrs },
  content: [rich(value)],
})
const table = { type: 'table', content: [{ type: 'tableRow', content: [cell('a'), cell('b')] }] }
/**
 * Has no markdown, so the user can't have removed it and withUnseen puts it back. With a, empty, b
 * edited to "new", one seen node stood before it, so it goes behind one block: new, empty.
 */
const empty = { type: 'paragraph', content: [] }
/**
 * Its markdown is the title in bold and then its content, with empty lines in between, so one node
 * spans several stretches of text.
 */
const expand = { type: 'expand', attrs: { title: 'Log' }, content: [rich('a'), rich('b')] }
const picture = (alt: string) => ({
  type: 'mediaSingle',
  content: [{ type: 'media', attrs: { id: '1', type: 'file', collection: '', alt } }],
})
const state = (name: string) => ({
  type: 'paragraph',
  content: [{ type: 'status', attrs: { text: name, color: 'green' } }],
})
/**
 * Holds nothing that markdown lacks, so a kept block and a converted one look alike in the
 * results.
 */
const code = (value: string) => ({ type: 'codeBlock', content: [text(value)] })

const item = (...content: object[]) => ({ type: 'listItem', content })
const list = (...content: object[]) => ({ type: 'bulletList', content })
const row = (...cells: object[]) => ({ type: 'tableRow', content: cells })
/**
 * The id repeats the text, so that a reworded task still shows which one it was. The underline is
 * lost when the text is converted, but stays when only the state changes.
 */
const task = (value: string, state = 'TODO') => ({
  type: 'taskItem',
  attrs: { localId: value, state },
  content: [text(value, { type: 'underline' })],
})
const tasks = (...content: object[]) => ({ type: 'taskList', attrs: { localId: '1' }, content })

/** A table of which two rows have merged cells. */
const mergedTable = (...cells: object[]) => ({
  type: 'table',
  content: [row(cell('a'), cell('b'), cell('c')), row(cell('All', { colspan: 3 })), row(...cells)],
})

/**
 * All of the content is given in after, so a case also fails if a node that it isn't about was
 * changed, moved or lost.
 */
interface Case {
  name: string
  before: object[]
  /** The text as the user leaves it, or a function that makes it from the document's own markdown. */
  edit: string | ((markdown: string) => string)
  after: object[]
}

test.each<Case>([
  {
    name: 'a mended typo leaves image, table and mention alone',
    before: [rich('Teh plan'), image('1'), table, mention],
    // A string pattern replaces the first match only, so the other nodes keep their exact lines.
    edit: markdown => markdown.replace('Teh', 'The'),
    after: [rich('The plan'), image('1'), table, mention],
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
    after: [paragraph(...rich('a').content, { type: 'hardBreak' }, text('b')), rich('c!')],
  },
  {
    name: 'a node with empty lines in it stays whole',
    before: [rich('x'), expand, code('a\n\n\nb')],
    edit: markdown => markdown.replace('x', 'y'),
    after: [rich('y'), expand, code('a\n\n\nb')],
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
    after: [empty, rich('A'), empty, rich('B'), empty, rich('c')],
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
    // The new fence has no end and would take in all that follows. The nodes below it are found
    // first, so just the lines above them are converted, and the empty line between leaves the
    // break at the end of "new\n".
    edit: markdown => `\`\`\`\nnew\n\n${markdown}`,
    after: [code('new\n'), code('```\nx'), image('1')],
  },
  {
    name: 'what is typed between two people keeps both',
    before: [mention],
    edit: 'Ask *kindly* @Mia.',
    after: [
      {
        type: 'paragraph',
        content: [text('Ask '), text('kindly', { type: 'em' }), text(' '), mention.content[1]!, text('.')],
      },
    ],
  },
  {
    name: 'a mention of another name is text',
    before: [mention],
    edit: 'Ask @Mira',
    after: [plain('Ask @Mira')],
  },
  {
    name: 'an emptied text goes from among the others',
    before: [{ type: 'paragraph', content: [text('a '), text('b', { type: 'textColor' }), text(' c')] }],
    edit: 'a  c',
    after: [{ type: 'paragraph', content: [text('a '), text(' c')] }],
  },
  {
    name: 'names are mended in their places, and a state without one goes',
    before: [picture('Teh map'), { ...expand, attrs: { title: 'Lgo' } }, state('DNOE'), state('TODO')],
    edit: '[attachment: The map]\n\n**Log**\n\na\n\nb\n\n[DONE]\n\n[]',
    after: [picture('The map'), expand, state('DONE'), empty],
  },
  {
    name: 'a dash before a sentence makes it a list',
    before: [rich('a'), rich('b')],
    edit: 'a\n\n- b',
    after: [rich('a'), list(item(plain('b')))],
  },
  {
    name: 'what is written into a fold stays in it',
    before: [rich('x'), expand, rich('z')],
    // The first change lands above the title and the second below it. replaceNodes cuts at the
    // title line: "y" becomes a block before the fold, and the rest is merged with the fold's own
    // content.
    edit: markdown => markdown.replace('**Log**', 'y\n\n**Log**').replace('\nb', '\n- c\n\nb'),
    after: [
      rich('x'),
      plain('y'),
      { ...expand, content: [rich('a'), list(item(plain('c'))), rich('b')] },
      rich('z'),
    ],
  },
  {
    name: 'folds of one title stay apart when there is a new line in each, and one above them',
    before: [rich('x'), expand, expand],
    // No node at the top still reads as before, so all three are replaced in one stretch. The last
    // fold takes the last title line, then the lines above are handled alike, which gives the
    // first fold the first title. One former paragraph now faces both "y" and "z", and neither
    // takes its colour.
    edit: markdown => `y\n\n${markdown.replace('x', 'z').replaceAll('\nb', '\n- c\n\nb')}`,
    after: [
      plain('y'),
      plain('z'),
      ...[expand, expand].map(fold => ({ ...fold, content: [rich('a'), list(item(plain('c'))), rich('b')] })),
    ],
  },
  {
    name: 'a new row leaves the others as they are',
    before: [{ ...table, content: [row(cell('a'), cell('b|c')), row(cell('d'), cell(''))] }],
    // The new cells have neither background nor colour, as there is no former row to take them
    // from. The bar inside "b|c" must not be taken for a border between cells.
    edit: markdown => `${markdown}\n| e | f |`,
    after: [
      {
        ...table,
        content: [
          row(cell('a'), cell('b|c')),
          row(cell('d'), cell('')),
          row({ type: 'tableCell', content: [plain('e')] }, { type: 'tableCell', content: [plain('f')] }),
        ],
      },
    ],
  },
  ...[
    ['a word is added at the end of a cell', 'Build it', 'Build it now', 'Mia', 'Mia'],
    ['a word goes from the end of a cell', 'Build it now', 'Build it', 'Mia', 'Mia'],
    ['a word is added at the end of one cell and mended in the next', 'Build', 'Build now', 'Mai', 'Mia'],
    ['a word goes from one cell and another comes into the next', 'Build it', 'Build', 'Mia', 'Old Mia'],
  ].map(([name, step, newStep, who, newWho]) => ({
    name: `merged cells and colours stay when ${name}`,
    before: [mergedTable(cell(step!), cell(who!, { colspan: 2 }))],
    // The words are changed one after the other, each at its first place. The other rows hold just
    // a, b, c and All, so no other cell is hit.
    edit: (markdown: string) => markdown.replace(step!, newStep!).replace(who!, newWho!),
    after: [mergedTable(cell(newStep!), cell(newWho!, { colspan: 2 }))],
  })),
  {
    name: 'merged cells and colours stay in a row that is reworded, and in one beside a new one',
    before: [mergedTable(cell('Build'), cell('Mia', { colspan: 2 }))],
    // The new row goes between the header and the row "All", which toSpliced repeats at index 1 of
    // the expected rows. The reworded cell keeps its background, while its text is converted and
    // loses its colour.
    edit: markdown => markdown.replace('Build', 'Build *now*').replace('| All', '| x | y | z |\n| All'),
    after: [
      {
        type: 'table',
        content: mergedTable(
          { ...cell(''), content: [paragraph(text('Build '), text('now', { type: 'em' }))] },
          cell('Mia', { colspan: 2 }),
        ).content.toSpliced(
          1,
          0,
          row(...['x', 'y', 'z'].map(value => ({ type: 'tableCell', content: [plain(value)] }))),
        ),
      },
    ],
  },
  {
    name: 'a table keeps its looks when a cell is mended and lines are written around it',
    before: [mergedTable(cell('Biuld'), cell('Mia', { colspan: 2 }))],
    // One former node faces three blocks here, so the table has to be recognised by what it still
    // has in common with the second of them.
    edit: markdown => `New\n\n${markdown.replace('Biuld', 'Build')}\n\nMore`,
    after: [plain('New'), mergedTable(cell('Build'), cell('Mia', { colspan: 2 })), plain('More')],
  },
  {
    name: 'a table with a mended cell keeps its looks beside a line that is new and a list that has gone',
    before: [mergedTable(cell('Biuld'), cell('Mia', { colspan: 2 })), list(item(rich('a')))],
    // Two nodes face two blocks, yet the places don't fit: the table was first and is now second.
    // Pairing by place would give its looks to "New".
    edit: markdown => `New\n\n${markdown.replace('Biuld', 'Build').replace('- a', '')}`,
    after: [plain('New'), mergedTable(cell('Build'), cell('Mia', { colspan: 2 }))],
  },
  {
    name: 'a mended table keeps its own looks, and a new line takes none, when what stood above is removed',
    before: [rich('Wait'), table, mergedTable(cell('Biuld'), cell('Mia', { colspan: 2 }))],
    // The smaller table begins with the same two header cells, but only the larger one has a
    // third, so the cut falls at the latter. Three nodes then face two blocks, and "Go" must not
    // take the colour of "Wait".
    edit: markdown => `${markdown.slice(markdown.indexOf('| a | b | c |')).replace('Biuld', 'Build')}\n\nGo`,
    after: [mergedTable(cell('Build'), cell('Mia', { colspan: 2 })), plain('Go')],
  },
  {
    name: 'two corrections in one line go into their texts',
    before: [
      paragraph(text('Teh ', { type: 'textColor' }), text('plan', { type: 'strong' }), text(' adn more')),
    ],
    edit: 'The **plan** and more',
    after: [
      paragraph(text('The ', { type: 'textColor' }), text('plan', { type: 'strong' }), text(' and more')),
    ],
  },
  {
    name: 'a new item and a mended one leave the others as they are',
    before: [list(item(rich('a')), item(rich('teh b'), list(item(rich('c')))), item(rich('d'), image('1')))],
    // The nested item is indented by two blanks, and the new line repeats them to join the inner
    // list. Its paragraph is plain, while "c" and the mended text keep their colour.
    edit: markdown => markdown.replace('teh', 'the').replace('  - c', '  - c\n  - new'),
    after: [
      list(
        item(rich('a')),
        item(rich('the b'), list(item(rich('c')), item(plain('new')))),
        item(rich('d'), image('1')),
      ),
    ],
  },
  {
    name: 'a task is reworded beyond a correction',
    before: [tasks(task('a'), task('b'))],
    edit: '- [ ] a\n- [ ] b *c*',
    after: [
      tasks(task('a'), {
        ...task('b'),
        content: [text('b '), text('c', { type: 'em' })],
      }),
    ],
  },
  {
    name: 'a task is ticked where it stands',
    before: [tasks(task('a'), task('b'))],
    edit: '- [ ] a\n- [x] b',
    after: [tasks(task('a'), task('b', 'DONE'))],
  },
])('$name', ({ before, edit, after }) => {
  const document = { type: 'doc', version: 1, content: before }
  // Only a function needs the document's markdown. A fixed text stands for all that the user
  // leaves behind.
  const edited = typeof edit === 'string' ? edit : edit(adfToMarkdown(document))
  expect(mergeDescription(document, edited)).toEqual({ type: 'doc', version: 1, content: after })
})

describe('without a document yet', () => {
  test.each([null, undefined, { type: 'doc', version: 1, content: [] }])('%j', document => {
    expect(mergeDescription(document, 'a')).toEqual({ type: 'doc', version: 1, content: [plain('a')] })
  })
})

test('thousands of equal paragraphs are no trouble', () => {
  // Each paragraph is an object of its own, as in a real document, though all read the same.
  const same = Array.from({ length: 8000 }, () => rich('same'))
  // With 8000 nodes and as many equal lines, comparing each with each would take 64 million steps.
  // The new line at the top also shifts all of them, so none is found at its old place.
  const { content } = mergeDescription({ content: same }, `new\n\n${'same\n\n'.repeat(same.length)}`)
  expect(content).toEqual([plain('new'), ...same])
})

test('Jira takes the document, whatever somebody makes of a text', () => {
  const dice = new Dice(7)
  // Beginnings of blocks, halves of marks and line breaks. They go in at random places, so many
  // stay unclosed or stand where they mean nothing.
  const bits = ['- ', '1. ', '  ', '\n', '\n\n', '> ', '# ', '```\n', '| a |\n| - |\n', '**', '*', '~~', '`']
  bits.push(
    '[',
    '](https://a.example)',
    '<https://b.example>',
    'word',
    ' ',
    '[x] ',
    '**tip:** ',
    '(decision) ',
  )
  // An issue without a description adds an empty array, which flatMap drops, so each pick is a
  // document.
  const documents = demoSite({ url: 'https://demo.example' }).issues.flatMap(
    ({ description }) => description ?? [],
  )
  for (let round = 0; round < 1500; round += 1) {
    const document = dice.pick(documents)
    const lines = adfToMarkdown(document).split('\n')
    // The three changes work on the same lines, so a later one can pick a line that an earlier one
    // made. Line breaks put into a line stay within that entry until the join.
    for (const _ of [1, 2, 3]) {
      const line = dice.pick(lines)
      const at = dice.below(line.length + 1)
      // Two bits in a row also give mixtures: "word" cut at 2 with "**" and "- " becomes "wo**-
      // rd".
      const changed = line.slice(0, at) + dice.pick(bits) + dice.pick(bits) + line.slice(at)
      // The changed line goes into the text, or takes the place of another one.
      lines.splice(dice.below(lines.length), dice.roll() < 0.5 ? 0 : 1, changed)
    }
    // No result is expected by value. A round passes if the merge and the check both finish
    // without throwing.
    checkDocument(mergeDescription(document, lines.join('\n')), 'description')
  }
})
