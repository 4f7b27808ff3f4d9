/*
 * Drives Select and SearchableSelect in a real browser with keys, clicks and scrolling. Styles are
 * loaded, since several tests measure where the menu lies. Controlled stands in for the caller: it
 * records each reported value in the shared onChange mock and feeds it back in. The menu is
 * rendered into the body, so the helpers search the whole document and not just what a test has
 * drawn.
 */
import '../../look/index.css'
import { type ComponentProps, useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { Dialog } from '../../components/Dialog'
import { draw } from '../../testing/draw'
import { SearchableSelect } from './SearchableSelect'
import { Select } from './Select'

const onChange = vi.fn()

// The mock is shared by all tests, and some compare its complete list of calls.
beforeEach(() => {
  onChange.mockClear()
})

const find = (selector: string) => document.querySelector<HTMLElement>(selector)
const trigger = () => find('.qm-select__trigger')!
const texts = (selector: string) => [...document.querySelectorAll(selector)].map(each => each.textContent)
const active = () => find('.qm-select__option--active')?.textContent
const press = (keys: string) => userEvent.keyboard(keys)

/**
 * Disabled options stand at the start and in the middle, so wrapping around and stepping over are
 * both covered. Cleo's value shares nothing with her label, which shows whether a search looks at
 * values.
 */
const OPTIONS = [
  { value: 'none', label: 'None', disabled: true },
  { value: '', label: 'All authors' },
  { value: 'a', label: 'Ada' },
  { value: 'b', label: 'Ben', disabled: true },
  { value: 'GROUP/C', label: 'Cleo' },
]

function Controlled({
  as: Control = Select,
  value: first,
  ...props
}: Partial<ComponentProps<typeof Select> & ComponentProps<typeof SearchableSelect>> & {
  as?: typeof Select | typeof SearchableSelect
}) {
  // The given value is only the first one; later ones come from choosing.
  const [value, setValue] = useState(first)
  const change = (next: string) => {
    onChange(next)
    setValue(next)
  }
  return <Control options={OPTIONS} {...props} value={value} onChange={change} />
}

test('the keys of a plain list', async () => {
  draw(<Controlled value="a" />)
  trigger().focus()
  // On a closed menu an arrow just opens it, with the highlight on the chosen option rather than
  // one above.
  await press('{ArrowUp}')
  expect([active(), find('[aria-selected="true"]')?.textContent]).toEqual(['Ada', 'Ada'])
  const reached = []
  for (const key of ['{ArrowDown}', '{ArrowDown}', '{ArrowUp}', '{ArrowUp}']) {
    await press(key)
    reached.push(active())
  }
  // The keys go around both ends of the list, and past the options that are disabled.
  expect(reached).toEqual(['Cleo', 'All authors', 'Cleo', 'Ada'])

  await press('{Enter}')
  // Choosing the option that is already chosen is reported as well.
  expect(onChange.mock.lastCall).toEqual(['a'])
  expect([find('.qm-select__menu'), document.activeElement]).toEqual([null, trigger()])

  // The first space opens at Ada, the arrow goes up to All authors, and the second space chooses
  // it.
  await press(' {ArrowUp} ')
  expect(onChange.mock.lastCall).toEqual([''])
  expect(trigger().textContent).toBe('All authors')
})

test('a value that no option has shows as a placeholder, and opening starts with the first option', async () => {
  draw(<Controlled value="gone" displayLabel="Everyone" />)
  expect(find('.qm-select__value--placeholder')?.textContent).toBe('Everyone')
  await userEvent.click(trigger())
  expect(active()).toBe('All authors')
  await userEvent.click(trigger())
  expect(find('.qm-select__menu')).toBeNull()
})

test('searching narrows the list, and the highlight follows it', async () => {
  draw(<Controlled as={SearchableSelect} value="a" searchPlaceholder="Search people" />)
  trigger().focus()
  await press('{Enter}')
  expect(document.activeElement).toBe(find('[placeholder="Search people"]'))
  expect(active()).toBe('Ada')
  await press('group/c')
  // The search matched Cleo's value, whatever its case. The trigger still says Ada, because the
  // highlight alone chooses nothing.
  expect([texts('[role=option]'), active(), trigger().textContent]).toEqual([['Cleo'], 'Cleo', 'Ada'])
  // With "group/c?" no option is left, so neither the arrow nor Enter has anything to act on.
  await press('?{ArrowDown}{Enter}')
  expect([find('[role=status] > .qm-menu-note')?.textContent, onChange.mock.calls]).toEqual([
    'No matches',
    [],
  ])
  await userEvent.clear(document.activeElement!)
  expect(active()).toBe('Ada')
  // A lone space counts as no search, so all five rows stay, and the arrow passes the disabled
  // Ben.
  await press(' {ArrowDown}')
  expect([texts('[role=option]').length, active()]).toEqual([5, 'Cleo'])
  await press('{Enter}')
  expect([onChange.mock.calls, document.activeElement]).toEqual([[['GROUP/C']], trigger()])
  // Opening again shows that the earlier search text is gone.
  await press('{ArrowDown}')
  expect((document.activeElement as HTMLInputElement).value).toBe('')
})

// In the third case Tab has taken the focus off the trigger, so the trigger's own key handler does
// not hear Escape and the menu's general one has to close it.
test.each([
  { name: 'of a plain list', as: Select, keys: '{ArrowDown}' },
  { name: 'of a searched list', as: SearchableSelect, keys: '{ArrowDown}a' },
  { name: 'that the focus has left', as: Select, keys: '{ArrowDown}{Tab}' },
])('Escape closes the menu $name, and only then the dialog beneath', async ({ as, keys }) => {
  const onClose = vi.fn()
  draw(
    <Dialog title="New ticket" onClose={onClose}>
      <Controlled as={as} />
      <input aria-label="Title" />
    </Dialog>,
  )
  await userEvent.fill(find('[aria-label="Title"]')!, 'Refunds')
  trigger().focus()
  await press(keys)
  const menu = find('.qm-select__menu')!
  const { left, top } = menu.getBoundingClientRect()
  // Whatever lies 20 pixels inside the menu's corner must belong to the menu, which proves that it
  // is drawn above the dialog.
  expect(menu.contains(document.elementFromPoint(left + 20, top + 20))).toBe(true)

  await press('{Escape}')
  expect([find('.qm-select__menu'), onClose.mock.calls.length]).toEqual([null, 0])
  // The menu lies in the body, outside the dialog, so closing it must not leave the focus out
  // there.
  expect(find('.qm-dialog')!.contains(document.activeElement)).toBe(true)
  await press('{Escape}')
  expect(onClose).toHaveBeenCalledOnce()
})

test('the menu stays beside its trigger while a container scrolls, and closes on a press elsewhere', async () => {
  draw(
    <div className="box" style={{ height: 150, overflow: 'auto' }}>
      <p style={{ height: 60 }}>Author</p>
      <Controlled />
      <p style={{ height: 600 }} />
    </div>,
  )
  await userEvent.click(trigger())
  // offsetTop ignores transforms, so an entrance that scales the menu does not disturb the
  // measurement.
  const gap = () => find('.qm-select__menu')!.offsetTop - Math.round(trigger().getBoundingClientRect().bottom)
  expect(gap()).toBe(4)
  find('.box')!.scrollTop = 40
  await expect.poll(() => trigger().getBoundingClientRect().top).toBeLessThan(40)
  // Polled, because the menu follows the scrolling a moment later.
  await expect.poll(gap).toBe(4)
  await userEvent.click(find('p')!)
  expect(find('.qm-select__menu')).toBeNull()
})

test('where the page is zoomed, the menu lies at its trigger too', async () => {
  document.body.style.setProperty('zoom', '1.5')
  draw(
    <div style={{ padding: 40 }}>
      <Controlled />
    </div>,
  )
  await userEvent.click(trigger())
  const { offsetLeft, offsetTop } = find('.qm-select__menu')!
  // The trigger's rectangle is in zoomed pixels and the menu's offsets are not, hence the
  // division: a trigger that ends at 150 puts the menu at 150 / 1.5 + 4 = 104.
  const { left, bottom } = trigger().getBoundingClientRect()
  // Taken off before the check, so that a failure does not leave later tests zoomed.
  document.body.style.removeProperty('zoom')
  expect(Math.hypot(offsetLeft - left / 1.5, offsetTop - 4 - bottom / 1.5)).toBeLessThan(2)
})

test('a list that the keys scroll under a resting mouse keeps their highlight', async () => {
  const options = Array.from({ length: 40 }, (_, index) => ({ value: `${index}`, label: `Option ${index}` }))
  draw(<Controlled options={options} />)
  await userEvent.click(trigger())
  await userEvent.hover(document.querySelectorAll('[role=option]')[2]!)
  expect(active()).toBe('Option 2')
  // One key held for 12 presses: from option 2 the highlight reaches option 14.
  await press('{ArrowDown>12/}')
  // The browser takes about as long to notice what lies under the mouse by now.
  await new Promise(resolve => setTimeout(resolve, 200))
  expect(active()).toBe('Option 14')
  const [option, menu] = ['.qm-select__option--active', '.qm-select__menu'].map(selector =>
    find(selector)!.getBoundingClientRect(),
  )
  // The highlighted row must also have been scrolled into view.
  expect(option!.bottom).toBeLessThanOrEqual(menu!.bottom)
})

test('what else a menu offers: an action in each row, which leaves it open, and actions below', async () => {
  const onAction = vi.fn()
  // The check runs at the moment of the call, so it proves that the focus was back on the trigger
  // before the action started.
  const onSelect = vi.fn(() => expect(document.activeElement).toBe(trigger()))
  const icon = <i>+</i>
  draw(
    <Controlled
      optionAction={{ icon, getLabel: ({ label }) => `Manage ${label}`, onAction }}
      footerActions={[{ label: 'Select docs space', icon, disabled: true, onSelect }]}
      footerAction={{ label: 'New workspace', icon, onSelect }}
    />,
  )
  await userEvent.click(trigger())
  await userEvent.click(find('[aria-label="Manage Ada"]')!)
  // The row's button reports its option without choosing it.
  expect([onAction.mock.calls, onChange.mock.calls]).toEqual([[['a']], []])
  // The keys still work: the press did not take the focus from the trigger.
  await press('{ArrowDown}')
  // No value is given, so the highlight began at All authors, and one step leads to Ada.
  expect(active()).toBe('Ada')

  const actions = document.querySelectorAll<HTMLButtonElement>('.qm-select__footer-action')
  // The entry from footerActions comes first, the single footerAction last.
  expect([...actions].map(action => action.disabled)).toEqual([true, false])
  await userEvent.click(actions[1]!)
  expect([find('.qm-select__menu'), onSelect.mock.calls.length]).toEqual([null, 1])
})

test('whoever listens finds the options in the list, and nothing else', async () => {
  // A name that was cut within an emoji.
  const ada = { value: 'Ada Lovelace \ud83d', label: 'Ada' }
  draw(<Controlled as={SearchableSelect} options={[ada, OPTIONS[4]!]} />)
  await userEvent.click(trigger())
  const list = find('[role="listbox"]')!
  // The attribute separates ids by spaces, so the space in Ada's value must not end up in her id.
  const owned = list.getAttribute('aria-owns')!.split(' ')
  expect(owned.map(id => document.getElementById(id)?.textContent)).toEqual(['Ada', 'Cleo'])
  // The list element itself is empty; the rows belong to it through aria-owns alone.
  expect(list.children).toHaveLength(0)
})

test('while a menu of it is open, a dialog hides nothing from whoever listens', async () => {
  draw(
    <Dialog title="Filter" onClose={vi.fn()}>
      <Controlled ariaLabel="Author" />
      <Controlled ariaLabel="Reviewer" />
    </Dialog>,
  )
  // The menus lie outside the dialog, and a modal dialog tells screen readers to ignore what is
  // outside it. The mark therefore has to be off while a menu is open.
  const isModal = () => find('[role=dialog]')!.ariaModal
  find('[aria-label=Author]')!.focus()
  await press('{Enter}')
  expect(isModal()).toBeNull()
  // The first menu stays open.
  await press('{Tab}{Enter}')
  expect([document.querySelectorAll('.qm-select__menu').length, isModal()]).toEqual([2, null])
  // This closes one of the two menus. The mark may return only after the last one has closed, so a
  // plain on and off switch would fail here.
  await press('{Escape}')
  expect(isModal()).toBeNull()
  await press('{Escape}')
  expect([find('.qm-select__menu'), isModal()]).toEqual([null, 'true'])
})
