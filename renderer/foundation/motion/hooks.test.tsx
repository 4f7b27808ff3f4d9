/*
 * Runs the motion hooks inside small components and reads the styles they leave on real elements.
 * A redraw with other props makes React clean up the old effect and run the new one, and a fake
 * clock then moves the frames forward by a set number of milliseconds. The hooks share the page's
 * one animator, so a motion begun by one draw is still under way at the next. That makes the order
 * of draws and waits part of what each test checks.
 */
import { useRef } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { draw, host } from '../testing/draw'
import { press, staggerNavOut } from './presets'
import { useBoardCardStagger } from './useBoardCardStagger'
import { useBottomDrawer } from './useBottomDrawer'
import { useMenuEnter } from './useMenuEnter'
import { useNavStaggerIn } from './useNavStaggerIn'
import { useStaggerReveal } from './useStaggerReveal'
import { useStandupStageEnter } from './useStandupStageEnter'
import { useTabContentEnter } from './useTabContentEnter'
import { useTabIndicator } from './useTabIndicator'

beforeEach(() => {
  // Only frames and the clock they read are faked; promises, ordinary timers and ResizeObserver go
  // on by themselves.
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] })
  onTestFinished(() => void vi.useRealTimers())
})

/**
 * The async form lets promise callbacks run as well, which the removal of styles after
 * motion.finished depends on.
 */
const play = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const find = (selector: string) => host.querySelector<HTMLElement>(selector)!
const findAll = (selector: string) => [...host.querySelectorAll<HTMLElement>(selector)]
const shift = (element: HTMLElement) => new DOMMatrix(getComputedStyle(element).transform)
/**
 * Reads the inline value only: an empty string means that the style sheet alone decides.
 */
const opacities = (elements: HTMLElement[]) => elements.map(({ style }) => style.opacity)

function Board({ id, columns }: { id: string; columns: number[] }) {
  const board = useRef<HTMLDivElement>(null)
  useBoardCardStagger(board, id, true)
  return (
    <div ref={board}>
      {columns.map((cards, column) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay
        <div className="board-column" key={column}>
          {Array.from({ length: cards }, (_, card) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the cards stay
            <div className="board-card" key={card} />
          ))}
        </div>
      ))}
    </div>
  )
}

test('the first dozen cards of each column appear in turn, then belong to the style sheet', async () => {
  draw(<Board id="a" columns={[14, 0, 2]} />)
  const cards = findAll('.board-card')
  // The first column hides 12 of its 14 cards and leaves two untouched, the empty one adds
  // nothing, and the last hides both of its own.
  expect(opacities(cards)).toEqual([...Array(12).fill('0'), '', '', '0', '0'])
  expect(shift(cards[11]!).f).toBe(12)

  await play(100)
  // A card without an inline opacity counts as shown. The two of the last column show as early as
  // the first two, since columns run side by side.
  const shown = cards.map(({ style }) => Number(style.opacity || 1) > 0)
  expect(shown).toEqual([true, true, ...Array(10).fill(false), true, true, true, true])

  // The twelfth card starts after 11 times 40, or 440 ms, and takes 320, so all are at rest by
  // about 760 ms.
  await play(1000)
  expect(cards.map(card => card.getAttribute('style') || '')).toEqual(Array(16).fill(''))
})

test('another board starts its entrance afresh, and one that goes away leaves no card hidden', async () => {
  draw(<Board id="a" columns={[3]} />)
  const cards = findAll('.board-card')
  await play(200)
  draw(<Board id="b" columns={[3]} />)
  expect(opacities(cards)).toEqual(['0', '0', '0'])
  await play(60)
  // A press in mid-entrance adds a scale to the offset and opacity, and the clean-up has to remove
  // that too.
  press(cards[0]!)
  draw(null)
  expect(cards.map(card => card.getAttribute('style') || '')).toEqual(['', '', ''])
})

function Drawer({ expanded }: { expanded: boolean }) {
  const panel = useRef<HTMLDivElement>(null)
  const bar = useRef<HTMLDivElement>(null)
  useBottomDrawer(panel, bar, expanded)
  return (
    <div className="drawer" ref={panel}>
      <div ref={bar} style={{ height: 44 }} />
    </div>
  )
}

// 0.36 of 500 is 180. 0.36 of 100 would be 36, less than the 44 of the bar, so there the drawer
// keeps the bar's height.
test.each([
  { room: 500, tall: 180 },
  { room: 100, tall: 44 },
])('in $room pixels the drawer opens to $tall, and turns back from where it is', async ({ room, tall }) => {
  host.style.height = `${room}px`
  draw(<Drawer expanded={false} />)
  const height = () => find('.drawer').offsetHeight
  expect(height()).toBe(44)
  draw(<Drawer expanded />)
  expect(height()).toBe(44)
  await play(100)
  const reached = height()
  draw(<Drawer expanded={false} />)
  // Turning back begins at the height just reached; a start from either end would show as a jump.
  expect(height()).toBe(reached)
  draw(<Drawer expanded />)
  await play(400)
  expect(height()).toBe(tall)
})

function Tabs({ active, hidden = false }: { active: number; hidden?: boolean }) {
  const strip = useRef<HTMLDivElement>(null)
  useTabIndicator(strip, String(active))
  return (
    <div ref={strip} style={{ display: hidden ? 'none' : 'flex', position: 'relative' }}>
      <span className="qm-tabs__indicator" style={{ position: 'absolute' }} />
      {[40, 60, 80].map((width, tab) => (
        <button
          type="button"
          key={width}
          className={tab === active ? 'qm-tabs__tab--active' : ''}
          style={{ flex: 'none', boxSizing: 'border-box', width }}
        />
      ))}
    </div>
  )
}

test('the indicator is placed once there is room, and slides from then on', async () => {
  draw(<Tabs active={0} hidden />)
  const indicator = find('.qm-tabs__indicator')
  const place = () => [shift(indicator).e, Number.parseFloat(indicator.style.width)]
  // A strip that is not displayed gives its tabs no width, so the hook has placed nothing yet.
  expect(indicator.style.opacity).toBe('')
  draw(<Tabs active={1} />)
  // The first placement is written at once, without a slide: the second tab starts after the 40
  // pixels of the first.
  expect(place()).toEqual([40, 60])

  draw(<Tabs active={2} />)
  expect(place()).toEqual([40, 60])
  await play(80)
  const halfway = place()
  expect(halfway[0]).toBeGreaterThan(40)
  draw(<Tabs active={0} />)
  expect(place()).toEqual(halfway)
  await play(300)
  expect(place()).toEqual([0, 40])
})

test('the indicator stays under the active tab when a font arrives, and when the strip is shown late', async () => {
  draw(<Tabs active={1} hidden />)
  const width = () => find('.qm-tabs__indicator').style.width
  // The active key is the same, so the effect does not run again; only its ResizeObserver can
  // notice that the strip now has room.
  draw(<Tabs active={1} />)
  await expect.poll(width).toBe('60px')
  find('.qm-tabs__tab--active').style.width = '64px'
  await expect.poll(width).toBe('64px')
})

function Navigation({ active }: { active: boolean }) {
  const nav = useRef<HTMLElement>(null)
  useNavStaggerIn(nav, active)
  return (
    <nav ref={nav}>
      <a href="#a">A</a>
      <a href="#b">B</a>
    </nav>
  )
}

test('navigation items that left are back in place when the list stays in the page', async () => {
  draw(<Navigation active />)
  const items = findAll('a')
  expect(shift(items[1]!).e).toBe(-14)
  await play(400)
  staggerNavOut(items)
  // The second item leaves 22 ms after the first and takes 190, so both are gone after about 212
  // ms.
  await play(400)
  expect(opacities(items)).toEqual(['0', '0'])
  draw(<Navigation active={false} />)
  expect(opacities(items)).toEqual(['', ''])
  expect(shift(items[0]!).isIdentity).toBe(true)
})

function Panel({ shown, menu }: { shown: string; menu: boolean }) {
  const panel = useRef<HTMLElement>(null)
  const popover = useRef<HTMLDivElement>(null)
  const stage = useRef<HTMLDivElement>(null)
  const grid = useRef<HTMLUListElement>(null)
  useTabContentEnter(panel, shown)
  useMenuEnter(popover, menu)
  useStandupStageEnter(stage, shown)
  useStaggerReveal(grid, shown)
  return (
    <section ref={panel}>
      <div ref={popover} />
      <div ref={stage} />
      <ul ref={grid}>
        <li />
      </ul>
    </section>
  )
}

test('panels, menus, stages and grids start hidden each time, and end in place', async () => {
  draw(<Panel shown="a" menu />)
  // Document order gives the section, the popover, the stage and the list item, which is the order
  // of the offsets below.
  const entering = findAll('section, div, li')
  const places = () => entering.map(element => shift(element).f)
  expect(places()).toEqual([8, -4, 16, 12])
  await play(60)
  draw(<Panel shown="b" menu={false} />)
  // The menu has to close and open again to enter anew, while the others restart on the new key
  // alone.
  draw(<Panel shown="b" menu />)
  expect(places()).toEqual([8, -4, 16, 12])
  expect(opacities(entering)).toEqual(['0', '0', '0', '0'])
  await play(400)
  // Computed, because the list item has lost its inline opacity by now while the others still
  // carry theirs.
  expect(entering.map(element => getComputedStyle(element).opacity)).toEqual(['1', '1', '1', '1'])
  expect(entering.every(element => shift(element).isIdentity)).toBe(true)
})
