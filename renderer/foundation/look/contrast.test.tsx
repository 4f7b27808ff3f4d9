/*
 * Holds the style sheets and the rendered gallery to the colour rules of the themes. One test
 * searches the source text of the sheets for stated colours; the two others switch the root
 * element's theme through the catalogue and read computed styles. The contrast test measures the
 * token pairs in PROMISES, then the gallery's visible texts against what groundOf finds behind
 * them, and gathers the shortfalls so that one run reports them together.
 */
import './index.css'
import '../../gallery/gallery.css'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { expect, test } from 'vitest'
import { themeCatalog } from '../../../shared/workspaces/themes'
import { sections } from '../../gallery/sections'
import { contrast, groundOf, over, type Rgba, readColour } from './contrast'

const SURFACES = ['--surface-frame', '--surface-canvas', '--surface-raised', '--surface-overlay']
const TONES = [
  ...['--tone-ok', '--tone-warn', '--tone-bad', '--tone-info'],
  ...['--status-todo', '--status-in-progress', '--status-done', '--status-other'],
  ...['--priority-highest', '--priority-high', '--priority-medium', '--priority-low', '--priority-lowest'],
]

/** What the tokens promise: these colours, on these grounds under these washes, have at least this contrast. */
const PROMISES: { colours: string[]; on?: string[]; under?: string[]; ratio: number }[] = [
  { colours: ['--text', '--text-soft'], ratio: 7 },
  { colours: ['--text', '--text-soft'], under: ['--fill-active', '--fill-selected'], ratio: 4.5 },
  { colours: ['--text-muted'], under: ['--fill-hover'], ratio: 4.5 },
  { colours: ['--text-muted', '--accent-text', ...TONES], ratio: 4.5 },
  { colours: ['--accent-text'], under: ['--fill-selected'], ratio: 4.5 },
  { colours: ['--on-accent'], on: ['--accent', '--accent-hover'], ratio: 4.5 },
  { colours: ['--focus', '--border-control'], ratio: 3 },
]

const NAMES = 'white|black|red|green|blue|gr[ae]y|orange|yellow|purple|pink|brown|cyan|magenta|silver|gold'
/**
 * The lookarounds keep names inside longer words out: `color: white` matches, but `white-space`
 * does not, because a hyphen follows, nor does `var(--red)`, because one precedes.
 */
const COLOUR = new RegExp(
  `#[\\da-f]{3,8}\\b|(?<![\\w-])(((rgb|hsl)a?|hwb|(ok)?(lab|lch)|color)\\(|(${NAMES})(?![\\w-]))`,
  'i',
)
const sheets = import.meta.glob<string>('../../**/*.css', { query: '?raw', import: 'default', eager: true })

test('only the tokens state a colour, so that a theme reaches everything', () => {
  const found = Object.entries(sheets).flatMap(([file, css]) => {
    if (/\/(themes|tokens)\.css$/.test(file)) return []
    // A value may hold no brace, so a selector such as `a:hover {` is not taken for a declaration.
    const rules = css.replace(/\/\*.*?\*\//gs, '').matchAll(/[\w-]+\s*:[^:;{}]+;/g)
    return [...rules].map(([rule]) => `${file}: ${rule}`).filter(rule => COLOUR.test(rule))
  })
  // With no sheets loaded the search would find nothing and pass, so this proves first that real
  // text arrived.
  expect(sheets['./ground.css']).toContain('var(--text)')
  expect(found).toEqual([])
})

test('every theme states the colours of its catalogue entry', () => {
  const stated = themeCatalog.map(({ id }) => {
    document.documentElement.dataset.theme = id
    const style = getComputedStyle(document.documentElement)
    const [accent, background] = ['--theme-accent', '--theme-background'].map(name =>
      style.getPropertyValue(name),
    )
    // The computed style is live: its values are taken out here, before the next theme changes
    // them.
    return { id, mode: style.colorScheme, accent, background }
  })
  expect(stated).toEqual(
    themeCatalog.map(({ id, mode, accent, background }) => ({ id, mode, accent, background })),
  )
})

// It measures every text of the gallery in every theme.
test('text and controls can be told from their ground in all themes', { timeout: 120_000 }, () => {
  const page = document.body.appendChild(document.createElement('div'))
  const root = createRoot(page)
  flushSync(() =>
    root.render(
      sections.map(({ title, Section }) => (
        <div key={title} style={{ background: 'var(--surface-canvas)' }}>
          <Section />
        </div>
      )),
    ),
  )
  // A token that is missing, or that the browser cannot work out, shows as transparent and so falls short.
  const frame = page.appendChild(document.createElement('i'))
  // A var() that cannot be resolved makes the probe inherit this colour. Laid over a ground,
  // transparent gives the ground itself, so the contrast is 1, below even the lowest promise of 3.
  frame.style.color = 'transparent'
  const probe = frame.appendChild(document.createElement('i'))
  const token = (name: string) => {
    probe.style.color = `var(${name})`
    return readColour(getComputedStyle(probe).color)
  }
  const texts = textsOf(page)
  const short: string[] = []
  const measure = (what: string, colour: Rgba, ground: Rgba, ratio: number) => {
    const found = contrast(colour, ground)
    if (found < ratio) short.push(`${what} has ${found.toFixed(2)}, needs ${ratio}`)
  }

  for (const { id } of themeCatalog) {
    document.documentElement.dataset.theme = id
    // Without washes the inner loop still runs once, on the bare surface. The first promise thus
    // takes 2 colours on 4 surfaces, 8 measurements a theme; the second, with 2 washes, takes 16.
    for (const { colours, on = SURFACES, under = [], ratio } of PROMISES)
      for (const surface of on)
        for (const wash of under.length ? under : [undefined]) {
          const ground = wash ? over(token(wash), token(surface)) : token(surface)
          for (const colour of colours)
            measure(`${id}: ${colour} on ${surface} ${wash ?? ''}`, token(colour), ground, ratio)
        }
    for (const { element, text } of texts)
      measure(`${id}: “${text}”`, readColour(getComputedStyle(element).color), groundOf(element), 4.5)
  }
  // Cleared before the expectations, since a failing one throws and would leave the gallery in the
  // page.
  root.unmount()
  page.remove()
  expect(texts.length).toBeGreaterThan(50)
  expect(short).toEqual([])
})

/**
 * Blank text trims to an empty string and is dropped, as is text at zero opacity or anywhere
 * inside a disabled control. The walker does not enter shadow roots.
 */
function textsOf(page: Element): { element: Element; text: string }[] {
  const found = []
  const walker = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  while (walker.nextNode()) {
    const { parentElement: element, textContent } = walker.currentNode
    const text = textContent?.trim().slice(0, 40)
    if (
      element &&
      text &&
      element.checkVisibility({ opacityProperty: true }) &&
      !element.closest(':disabled')
    )
      found.push({ element, text })
  }
  return found
}
