/*
 * Checks the way from a summary's Markdown to its picture: the sections and entries read from it,
 * the wrapping and fitting of lines, the finished SVG and the saved PNG. Most tests stop at the
 * outline or the SVG text, and two run the export itself. Many expected numbers follow from the
 * measures in the layouts and the letter widths in `fitText`, so a change there moves them too.
 */
import { basename, join } from 'node:path'
import sharp from 'sharp'
import { beforeEach, expect, test, vi } from 'vitest'
import { dataFolder, downloadsFolder } from '../../../platform/folders'
import { sprintSummaryGraphicInputSchema } from '../../../shared/insights/sprintSummary'
import { openTestStore } from '../../store/testing/openTestStore'
import { cleanMarkdown } from './cleanMarkdown'
import { exportSprintSummaryGraphic } from './exportSprintSummaryGraphic'
import { fitLine, widthOf, wrapText } from './fitText'
import { markdownToGraphicSections } from './markdownToGraphicSections'
import { adjustHex, paletteForTheme } from './palette'
import { renderSprintSummaryGraphicSvg } from './renderSprintSummaryGraphicSvg'

// With `spy`, the module keeps its real functions, and a test can still replace one of them.
// `dataFolder` stays real while `downloadsFolder` gets a new answer below.
vi.mock('../../../platform/folders', { spy: true })

const input = (summaryMarkdown: string, layout: 'tall' | 'wide' = 'tall', sprintName = 'Sprint 12 (Core)') =>
  sprintSummaryGraphicInputSchema.parse({ sprintName, summaryMarkdown, layout, themeId: 'void' })
/**
 * Flattens sections for comparison: the title first, then a ticket as [key, title, aside], a text
 * as its kind and words, and a space as its kind alone. A numbered item reads "2. item Two".
 */
const outline = (markdown: string, most = 7) =>
  markdownToGraphicSections(markdown, most).map(({ title, entries }) => [
    title,
    ...entries.map(entry =>
      'key' in entry
        ? [entry.key, entry.title, entry.aside]
        : 'text' in entry
          ? `${'number' in entry && entry.number ? `${entry.number}. ` : ''}${entry.kind} ${entry.text}`
          : entry.kind,
    ),
  ])
const repeat = (count: number, text: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => text(index)).join('\n')

beforeEach(() => {
  openTestStore()
  const folder = join(dataFolder(), 'downloads')
  vi.mocked(downloadsFolder).mockReturnValue(folder)
})

test('saves a picture under a name that tells its sprint and its time', async () => {
  // XML allows neither of these two characters, so the export has to cope with them before sharp
  // reads the SVG.
  const { filePath } = await exportSprintSummaryGraphic(input('Done\u0007\uFFFF.'))
  expect(basename(filePath)).toMatch(
    /^quartzmill-sprint-12-core-summary-tall-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.png$/,
  )
  // One short line needs less than the tall layout's `leastHeight`, which is 860.
  expect(await sharp(filePath).metadata()).toMatchObject({ format: 'png', width: 1400, height: 860 })
})

test.runIf(process.platform !== 'win32')('texts have the letters that they are wrapped for', async () => {
  // The export is run for its side effect: it provides the font that the drawings below ask for.
  await exportSprintSummaryGraphic(input('Done'))
  const draw = (font: string) =>
    sharp(
      Buffer.from(
        `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="60"><text y="40" font-size="30" font-family="${font}">Reviewing agile</text></svg>`,
      ),
    )
      .raw()
      .toBuffer()
  // If Inter were absent, both names would fall back to the same font and the two drawings would
  // be equal.
  expect((await draw('Inter')).equals(await draw('No such font'))).toBe(false)
})

test.each([
  { markdown: 'Text\r\n\r\n- **One** of `a`', entries: ['text Text', 'space', 'item One of a'] },
  {
    markdown: '2) Two\n#### Sub\n+ plus',
    entries: ['2. item Two', 'space', 'subheading Sub', 'text + plus'],
  },
  { markdown: '####### Seven', entries: ['text ####### Seven'] },
  {
    markdown: '> Said\n> - so\n\n---\n- a\n  - [x] b\n```\n| code\n```',
    entries: ['text Said', 'item so', 'space', 'item a', 'item b', 'space', 'text | code'],
  },
  {
    markdown: '| Who | Done | Mood |\n|:--|--:|---|\n| Ada | 2/5 | fine |\n| QM-1 | **Login** | 3 |',
    entries: ['item Ada — Done 2/5 · fine', ['QM-1', 'Login', 'Mood 3']],
  },
  { markdown: 'a | b\n--|--\nc | 4', entries: ['item c — b 4'] },
])('draws no marks of $markdown', ({ markdown, entries }) => {
  expect(outline(markdown)).toEqual([['Executive summary', ...entries]])
})

// A section without entries isn't kept when the next heading begins. If none is kept at all, the
// last one is answered, so "# Only" still gives a title.
test('a heading without text gives way to the next', () => {
  expect(outline('# Lost\n## Kept\ntext')).toEqual([['Kept', 'text text']])
  expect(outline('# Only')).toEqual([['Only']])
})

test.each([
  ['QM-1 Login — Ada [commits a1, b2; MRs !9 (merged)]', ['QM-1', 'Login', 'Ada']],
  ['QM-1 Login — Ada [no linked code]', ['QM-1', 'Login', 'Ada · no linked code']],
  ['**QM-1**: Login (old) page [In Review]', ['QM-1', 'Login (old) page', 'In Review']],
  ['[QM-1](https://x) — Login (created 2026-12-22)', ['QM-1', 'Login', 'created 2026-12-22']],
  ['QM-1 Call refund()', ['QM-1', 'Call refund()', '']],
  ['QM-1 (undecided)', ['QM-1', '(undecided)', '']],
  ['QM-1, QM-2 and others', 'item QM-1, QM-2 and others'],
])('takes %s apart', (text, entry) => {
  expect(outline(`- ${text}`)).toEqual([['Executive summary', entry]])
})

test('a title and what is said of it stand in one row, or one below the other where they are long', () => {
  const draw = (title: string, aside: string, layout?: 'wide') =>
    renderSprintSummaryGraphicSvg(input(`- QM-1 ${title} — ${aside}`, layout))
  // The text becomes part of a pattern, so callers may pass one such as "[^<]*Ada". A text that
  // isn't found gives an empty list.
  const place = (svg: string, text: string) =>
    new RegExp(`x="(\\d+)" y="(\\d+)"[^>]*>${text}<`).exec(svg)?.slice(1).map(Number) ?? []
  const short = draw('Login', 'Ada')
  // 94 is the tall layout's margin of 60 plus the card's padding of 34, and 118 is its
  // `keyColumn`.
  expect(place(short, 'Login')).toEqual([94 + 118, place(short, 'QM-1')[1]])
  expect(place(short, 'Ada')).toEqual([1400 - 94, place(short, 'QM-1')[1]])
  // The wide layout has `ticketRowChars` 0, so its asides go below. In the tall one, 5 + 88
  // characters exceed the 85 allowed in a row.
  for (const svg of [draw('Login', 'Ada', 'wide'), draw('Login', `${'long '.repeat(17)}Ada`)]) {
    const [x, y] = place(svg, '[^<]*Ada')
    expect([x, y! > place(svg, 'Login')[1]!]).toEqual([place(svg, 'Login')[0], true])
  }
  // This key measures about 188 pixels at size 21. With the gap of 14, the titles begin at 202
  // instead of 118.
  const long = renderSprintSummaryGraphicSvg(input('- PLATFORM-12045 Login'))
  expect(place(long, 'Login')[0]).toBeGreaterThan(94 + 180)
})

test('lines are as long as their card has room for, and none leaves it', () => {
  // 1212 is the tall card's inner width: 1400 - 2 * 60 - 2 * 34. Fifteen of the words fill it at
  // 74 characters, before the limit of 98 counts. The 400 letters stay one line of about 5520
  // pixels, which `fitLine` cuts to 116 letters and an ellipsis at size 17.25.
  const lines = wrapText(`${'WORD '.repeat(30)}${'x'.repeat(400)}`, { chars: 98, width: 1212, size: 23 })
  for (const line of lines) {
    const { text, size } = fitLine(line, { width: 1212, size: 23 })
    expect(widthOf(text, size)).toBeLessThanOrEqual(1212)
    expect(size).toBeGreaterThan(16)
  }
  const draw = (markdown: string) => renderSprintSummaryGraphicSvg(input(markdown, 'wide'))
  expect(draw(`# ${'x'.repeat(60)}`)).toMatch(/>x{30,50}…</)
  const card = draw('# Shipped in this sprint and in use\nThe list is still full until its filter is fixed')
  expect(card).toContain('>Shipped in this sprint and in use<')
  expect(card).toContain('>The list is still full until its filter is fixed<')
})

test('lines end between words, and in Chinese and Japanese between letters', () => {
  const wrap = (text: string) => wrapText(text, { chars: 8, width: 120, size: 20 })
  expect(wrap('Pay by  card (soon)')).toEqual(['Pay by', 'card', '(soon)'])
  // Six letters of width 1 fill 120 pixels at size 20. The first line ends after five because "書。"
  // is one piece: the full stop may not begin a line.
  expect(wrap('返金の領収書。「すぐ」送る')).toEqual(['返金の領収', '書。「すぐ」', '送る'])
})

test('a picture holds as many cards as it has room for, and shows where one was cut', () => {
  const eight = repeat(8, index => `# S${index}\ntext`)
  const cardsOf = (layout: 'tall' | 'wide') =>
    renderSprintSummaryGraphicSvg(input(eight, layout)).match(/rx="12"/g)?.length
  // Eight sections are given, and each layout stops at its own `maxSections`.
  expect([cardsOf('tall'), cardsOf('wide')]).toEqual([7, 6])
  const draw = (line: (index: number) => string) =>
    renderSprintSummaryGraphicSvg(input(repeat(30, line), 'wide'))
  const items = draw(index => `- line ${index}.`)
  // A wide card holds 12 lines, counted here from 0 to 11.
  expect(items).toContain('line 11.')
  expect(items).not.toContain('line 12.')
  expect(items).toContain('>...<')
  const tickets = draw(index => `- QM-${index} ${'word '.repeat(10)}— Ada`)
  // Each title wraps to two lines, so six tickets fill the 12. Their asides stand below and don't
  // count.
  expect(tickets).toContain('QM-5<')
  expect(tickets).not.toContain('QM-6<')
  expect(tickets.match(/>Ada</g)).toHaveLength(6)
  // Narrow letters: the title takes the width that the card has.
  expect(draw(index => `- QM-${index} ${'little '.repeat(6)}— Ada`)).toContain('QM-11<')
})

test('emoji are left out, since many computers draw boxes for them', () => {
  // The cases include joined emoji, skin tones, a flag, a keycap that leaves its digit, and an
  // item that vanishes because nothing else is in it. The full stop moves up to "boats", while "©"
  // and "↗" stay.
  const markdown =
    '## 🚀 Shipped\n- ✅ QM-1 Login **works 🎉**\n- ❤️‍🔥\n\n👩🏽‍💻 3️⃣ boats ⚠️. © ↗ 🇳🇴\n```\nok 👍\n```'
  expect(outline(markdown)).toEqual([
    ['Shipped', ['QM-1', 'Login works', ''], 'space', 'text 3 boats. © ↗', 'space', 'text ok'],
  ])
  expect(renderSprintSummaryGraphicSvg(input('Done', 'tall', 'Sprint ⛴️ 12'))).toContain('>Sprint 12<')
})

test('a wide picture grows with its highest column', () => {
  const heightOf = (markdown: string) =>
    Number(/height="(\d+)"/.exec(renderSprintSummaryGraphicSvg(input(markdown, 'wide')))?.[1])
  // Headings of the fourth level become lines within a card, so each call makes one card with a
  // title too long for one line.
  const card = (lines: number) => `# ${'A long title '.repeat(12)}\n${repeat(lines, () => '#### Point')}\n`
  // Three lines stay below `leastHeight`, while six full cards, two to a column, go beyond it.
  expect(heightOf(card(3))).toBe(1200)
  expect(heightOf(card(12).repeat(6))).toBeGreaterThan(1400)
})

test('what people write is drawn as they wrote it', () => {
  const svg = renderSprintSummaryGraphicSvg(input(`- "a" & 'b'`, 'tall', 'Q&A <2>'))
  expect(svg).toContain('>Q&amp;A &lt;2&gt;<')
  expect(svg).toContain('>&quot;a&quot; &amp; &apos;b&apos;<')
  // Underscores are marks around a whole word, but not within code or inside a name.
  expect(cleanMarkdown('See [the **plan**](https://x) of  _May_ for `_id_` and retry_count_max')).toBe(
    'See the plan of May for _id_ and retry_count_max',
  )
})

test("takes the colours of the workspace's theme", () => {
  expect(paletteForTheme('void')).toMatchObject({ border: '#2c2c2c', surfaceAlt: '#151515' })
  expect(paletteForTheme('glacier')).toMatchObject({ border: '#dcdfe3', surfaceAlt: '#ffffff' })
  // An unknown theme falls back to "void", and a colour that isn't written as hex comes back
  // unchanged.
  expect(paletteForTheme('gone')).toEqual(paletteForTheme('void'))
  expect(adjustHex('red', 9)).toBe('red')
})
