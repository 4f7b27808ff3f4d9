/*
 * Runs MultiSelect, QmTabs and TabPanel in a real browser, with the styles loaded because some
 * checks measure positions and scrolling. The helpers read the DOM afresh on each call, so they
 * can be used again after a click has redrawn the page. Scope plays the caller of MultiSelect and
 * feeds each reported value back in.
 */
import '../look/index.css'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { draw } from '../testing/draw'
import { MultiSelect } from './MultiSelect'
import { QmTabs } from './QmTabs'
import { TabPanel } from './TabPanel'

const find = <T extends HTMLElement>(selector: string) => document.querySelector<T>(selector)!
/**
 * The last match counts: when one option is chosen, the trigger bears the same text as its row,
 * and the row comes later in the document.
 */
const click = (text: string) =>
  userEvent.click(
    [...document.querySelectorAll('button')].findLast(({ textContent }) => textContent === text)!,
  )
const trigger = () => find('.qm-multiselect__trigger')
const ticked = () => [...document.querySelectorAll('[aria-checked=true]')].map(each => each.textContent)

const OPTIONS = [
  { value: 'a', label: 'Ledger' },
  { value: 'b', label: 'Portal' },
  { value: 'c', label: 'Refunds' },
]

/**
 * The prop is just the starting value; afterwards the state follows onChange.
 */
function Scope({ value: first, options = OPTIONS }: { value: string[]; options?: typeof OPTIONS }) {
  const [value, setValue] = useState(first)
  return <MultiSelect value={value} options={options} onChange={setValue} allLabel="All repos" />
}

test('choosing several: nothing chosen is everything, and so is the whole list', async () => {
  draw(<Scope value={[]} />)
  expect(trigger().textContent).toBe('All repos')
  await userEvent.click(trigger())
  expect(ticked()).toEqual(['Ledger', 'Portal', 'Refunds'])

  // From everything, unticking Portal and Ledger leaves Refunds, and unticking that too empties
  // the list, which means everything again. The second half does the same in another order.
  const seen = []
  for (const label of ['Portal', 'Ledger', 'Refunds', 'Portal', 'Refunds', 'Ledger']) {
    await click(label)
    seen.push([trigger().textContent, ticked().length])
  }
  expect(seen).toEqual([
    ['2 selected', 2],
    ['Refunds', 1],
    ['All repos', 3],
    ['2 selected', 2],
    ['Ledger', 1],
    ['All repos', 3],
  ])
})

test('a search only narrows what is shown, and is gone with the menu', async () => {
  // The entry "gone" has no option, yet the trigger counts it.
  draw(<Scope value={['a', 'gone']} />)
  expect(trigger().textContent).toBe('2 selected')
  await userEvent.click(trigger())
  await userEvent.keyboard('PORT')
  // Ledger is still chosen, but the search has hidden its row, and Portal is not ticked.
  expect(ticked()).toEqual([])
  await click('Portal')
  // Still two, but others: "gone" was dropped when Portal was added to Ledger.
  expect(trigger().textContent).toBe('2 selected')
  await userEvent.keyboard('?')
  await click('Select all')
  expect(trigger().textContent).toBe('All repos')
  await userEvent.click(document.body)
  expect(find('[role=menu]')).toBeNull()
  await userEvent.click(trigger())
  expect([find<HTMLInputElement>('input').value, ticked().length]).toEqual(['', 3])
  // Tab first takes the focus off the search box, so Escape is tried from elsewhere in the menu.
  await userEvent.keyboard('{Tab}{Escape}')
  expect([find('[role=menu]'), document.activeElement]).toEqual([null, trigger()])
})

test.each([
  { name: 'no options', options: [], text: 'Select...', disabled: true },
  {
    name: 'none that can be chosen',
    options: OPTIONS.map(option => ({ ...option, disabled: true })),
    text: 'All repos',
    disabled: false,
  },
])('$name', async ({ options, text, disabled }) => {
  draw(<Scope value={[]} options={options} />)
  expect([trigger().textContent, trigger().matches(':disabled')]).toEqual([text, disabled])
  if (!disabled) await userEvent.click(trigger())
  // The second case would show three ticks if no enabled options counted as all of them chosen.
  expect(ticked()).toEqual([])
})

test('tabs report every click, and the indicator lies under the active one', async () => {
  const onSelect = vi.fn()
  const tabs = [
    { id: 'queue', label: 'Queue' },
    { id: 'report', label: 'Sprint Report' },
    { id: 'later', label: 'Later', disabled: true },
  ]
  draw(
    <>
      <QmTabs tabs={tabs} activeId="report" onSelect={onSelect} ariaLabel="Backlog view" />
      <TabPanel tabKey="report">38 done</TabPanel>
    </>,
  )
  // Read straight after drawing, while the entrance is still at its start.
  expect(find('.tab-panel').style.opacity).toBe('0')
  const [indicator, tab] = ['.qm-tabs__indicator', '[aria-selected=true]'].map(selector =>
    find(selector).getBoundingClientRect(),
  )
  // A precision of -0.5 allows a difference of about 1.6 pixels (half of 10 to the power 0.5).
  for (const side of ['left', 'width', 'top', 'height'] as const)
    expect(indicator![side]).toBeCloseTo(tab![side], -0.5)
  await click('Sprint Report')
  await click('Queue')
  expect(onSelect.mock.calls).toEqual([['report'], ['queue']])

  // The focus starts on Queue, which was clicked last. The disabled third tab is skipped, so two
  // steps to the right lead back to Queue.
  const reached: (string | null | undefined)[] = []
  for (const key of ['Right', 'Right', 'Left']) {
    await userEvent.keyboard(`{Arrow${key}}`)
    reached.push(document.activeElement?.textContent)
  }
  expect(reached).toEqual(['Sprint Report', 'Queue', 'Sprint Report'])
  // Still the two clicks from above: moving the focus selects nothing.
  expect(onSelect).toHaveBeenCalledTimes(2)
})

test('a section opens at its top, wherever the one before was left', () => {
  const show = (tabKey: string) =>
    draw(
      <div style={{ display: 'grid', height: 100 }}>
        <TabPanel tabKey={tabKey} className="qm-scroll">
          <div style={{ height: 900 }}>{tabKey}</div>
        </TabPanel>
      </div>,
    )
  show('overview')
  find('.tab-panel').scrollTop = 300
  // Drawing the same section again must not touch the scroll position; a new key resets it.
  show('overview')
  expect(find('.tab-panel').scrollTop).toBe(300)
  show('radar')
  expect(find('.tab-panel').scrollTop).toBe(0)
})
