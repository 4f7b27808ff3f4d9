import { basename, join } from 'node:path'
import sharp from 'sharp'
import { beforeEach, expect, test, vi } from 'vitest'
import { dataFolder, downloadsFolder } from '../../../platform/folders'
import { sprintSummaryGraphicInputSchema } from '../../../shared/insights/sprintSummary'
import { openTestStore } from '../../store/testing/openTestStore'
import { exportSprintSummaryGraphic } from './exportSprintSummaryGraphic'
import { buildLayout } from './layout'
import { cleanMarkdown, markdownToGraphicSections } from './markdownToGraphicSections'
import { adjustHex, paletteForTheme } from './palette'
import { renderSprintSummaryGraphicSvg } from './renderSprintSummaryGraphicSvg'

vi.mock('../../../platform/folders', { spy: true })

const input = (summaryMarkdown: string, layout: 'tall' | 'wide' = 'tall', sprintName = 'Sprint 12 (Core)') =>
  sprintSummaryGraphicInputSchema.parse({ sprintName, summaryMarkdown, layout, themeId: 'void' })
const tall = buildLayout('tall')
const outline = (markdown: string, layout = tall) =>
  markdownToGraphicSections(markdown, layout).map(({ title, lines }) => [
    title,
    ...lines.map(({ kind, text }) => `${kind} ${text}`),
  ])
const repeat = (count: number, text: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => text(index)).join('\n')

beforeEach(() => {
  openTestStore()
  const folder = join(dataFolder(), 'downloads')
  vi.mocked(downloadsFolder).mockReturnValue(folder)
})

test('saves a picture in which texts have the letters that they are wrapped for', async () => {
  const { filePath } = await exportSprintSummaryGraphic(input('Done\u0007.'))
  expect(basename(filePath)).toMatch(
    /^quartzmill-sprint-12-core-summary-tall-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.png$/,
  )
  expect(await sharp(filePath).metadata()).toMatchObject({ format: 'png', width: 1400, height: 860 })
  const draw = (font: string) =>
    sharp(
      Buffer.from(
        `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="60"><text y="40" font-size="30" font-family="${font}">Reviewing agile</text></svg>`,
      ),
    )
      .raw()
      .toBuffer()
  expect((await draw('Inter')).equals(await draw('No such font'))).toBe(false)
})

test.each([
  ['Text\r\n\r\n- **One** of `a`', [['Executive summary', 'body Text', 'body ', 'bullet One of a']]],
  ['# Only', [['Only']]],
  ['# Lost\n## Kept\n2) Two\n+ plus', [['Kept', 'numbered 2. Two', 'body + plus']]],
  ['#### Sub\n####### Seven', [['Executive summary', 'subheading Sub', 'body ####### Seven']]],
  [
    `* ${'word '.repeat(17)}`,
    [['Executive summary', `bullet ${'word '.repeat(15).trim()}`, 'bulletContinuation word word']],
  ],
  [`- ${'x'.repeat(100)}`, [['Executive summary', `bullet ${'x'.repeat(100)}`]]],
])('reads %j', (markdown, sections) => {
  expect(outline(markdown)).toEqual(sections)
})

test('a picture holds as many cards as it has room for, and shows where one was cut', () => {
  const eight = repeat(8, index => `# S${index}\ntext`)
  expect([outline(eight).length, outline(eight, buildLayout('wide')).length]).toEqual([7, 6])
  const long = renderSprintSummaryGraphicSvg(
    input(
      repeat(30, index => `- line ${index}.`),
      'wide',
    ),
  )
  expect([long.includes('line 11.'), long.includes('line 12.'), long.includes('>...<')]).toEqual([
    true,
    false,
    true,
  ])
})

test('a wide picture grows with its highest column', () => {
  const heightOf = (markdown: string) =>
    Number(/height="(\d+)"/.exec(renderSprintSummaryGraphicSvg(input(markdown, 'wide')))?.[1])
  const card = (lines: number) => `# ${'A long title '.repeat(8)}\n${repeat(lines, () => '#### Point')}\n`
  expect(heightOf(card(3))).toBe(1200)
  expect(heightOf(card(12).repeat(6))).toBeGreaterThan(1400)
})

test('what people write is drawn as they wrote it', () => {
  const svg = renderSprintSummaryGraphicSvg(input(`- "a" & 'b'`, 'tall', 'Q&A <2>'))
  expect(svg).toContain('>Q&amp;A &lt;2&gt;<')
  expect(svg).toContain('• &quot;a&quot; &amp; &apos;b&apos;')
  expect(cleanMarkdown('See [the **plan**](https://x) of  _May_')).toBe('See the plan of May')
})

test("takes the colours of the workspace's theme", () => {
  expect(paletteForTheme('void')).toMatchObject({ border: '#363636', surfaceAlt: '#262626' })
  expect(paletteForTheme('glacier')).toMatchObject({ border: '#dcdfe3', surfaceAlt: '#ffffff' })
  expect(paletteForTheme('gone')).toEqual(paletteForTheme('void'))
  expect(adjustHex('red', 9)).toBe('red')
})
