/*
 * Drives dialogs, drawers, popovers, arrow keys, click and key guards and tooltips with keys and
 * pointer in a browser, and checks where the keyboard ends up and what is still open. Small
 * components below hold just enough state to open one layer from another. The installers listen on
 * the whole document, so a test that installs one removes it at its end. Checks that poll wait for
 * changes that may come late, while plain ones demand the state at once.
 */
import '../look/index.css'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Dialog } from '../components/Dialog'
import { Drawer } from '../components/Drawer'
import { Popover } from '../components/Popover'
import { draw, host } from '../testing/draw'
import { installArrowKeys } from './installArrowKeys'
import { installClickGuard } from './installClickGuard'
import { installKeyGuard } from './installKeyGuard'
import { installTooltips } from './installTooltips'

/**
 * Without `exact`, a name would also match longer names that contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Falls back to the label for elements without text, such as the field named Reason.
 */
const focused = () =>
  document.activeElement?.textContent || document.activeElement?.getAttribute('aria-label')

/** A record in a drawer, and a dialog that opens from inside it. */
function Screen({ stubborn = false }: { stubborn?: boolean }) {
  const [drawer, setDrawer] = useState(false)
  const [dialog, setDialog] = useState(false)
  // Starts 20 pixels below the maximum, so a few presses of an arrow key reach the limit.
  const [width, setWidth] = useState(440)
  return (
    <div style={{ position: 'absolute', inset: 0 }}>
      <button type="button" onClick={() => setDrawer(true)}>
        Card
      </button>
      <Drawer
        open={drawer}
        onClose={() => setDrawer(false)}
        name="Task"
        closeLabel="Close task panel"
        resizeLabel="Resize task panel"
        width={width}
        minWidth={400}
        maxWidth={460}
        onWidthChange={setWidth}
      >
        <button type="button" onClick={() => setDialog(true)}>
          Move
        </button>
      </Drawer>
      {dialog && (
        <Dialog title="Move task" onClose={() => setDialog(false)} closeOnEscape={!stubborn}>
          <input aria-label="Reason" onKeyDown={event => event.key === 'Escape' && event.preventDefault()} />
          <p>Why it moves</p>
          <button type="button">Apply</button>
        </Dialog>
      )}
    </div>
  )
}

/** A button whose dialog takes the keyboard at once. */
function Question({ onPress }: { onPress: () => void }) {
  // The ref on Begin moves the keyboard there as soon as the dialog is drawn, which can happen
  // while the key that pressed Start is still down.
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        Start
      </button>
      <textarea aria-label="Notes" />
      {isOpen && (
        <Dialog title="Who is here?" onClose={() => setIsOpen(false)}>
          <button type="button" ref={element => element?.focus()} onClick={onPress}>
            Begin
          </button>
        </Dialog>
      )}
    </>
  )
}

/** A person in one view leads to a record in another. */
function Views({ record }: { record?: string }) {
  // Has three states: undefined shows the person, true shows the records with the drawer open, and
  // false shows them with it closed. Ada is gone once the drawer opens, so the keyboard can't
  // return to what opened it.
  const [isOpen, setIsOpen] = useState<boolean>()
  const size = { width: 440, minWidth: 400, maxWidth: 460, onWidthChange() {} }
  const names = { name: 'Task', closeLabel: 'Close', resizeLabel: 'Resize' }
  return (
    <main>
      {isOpen === undefined ? (
        <button type="button" onClick={() => setIsOpen(true)}>
          Ada
        </button>
      ) : (
        ['Pay', 'Refund'].map(title => (
          <button key={title} type="button" aria-current={title === record}>
            {title}
          </button>
        ))
      )}
      <Drawer open={isOpen === true} onClose={() => setIsOpen(false)} {...size} {...names}>
        About the refund
      </Drawer>
    </main>
  )
}

// The second half of each double click meets a page that the first half has changed. The guard
// drops it when it hits something other than the first half did.
test('a double click leaves open what it opened', async () => {
  const remove = installClickGuard()
  draw(<Screen />)
  await userEvent.dblClick(button('Card'))
  await userEvent.dblClick(button('Move'))
  await expect.element(page.getByRole('dialog')).toBeVisible()
  // Closes only the dialog, so the drawer is still there for the next step.
  await userEvent.keyboard('{Escape}')
  await userEvent.dblClick(button('Close task panel'), { position: { x: 5, y: 200 } })
  // Move is drawn inside the drawer, so its absence shows that the drawer has closed.
  await expect.element(button('Move')).not.toBeInTheDocument()
  expect(document.activeElement).toBe(button('Card').element())
  remove()
})

// With Refund as the record, its button carries `aria-current` and gets the keyboard. Without a
// record no button is current, and the first one, Pay, gets it.
test.each([
  { record: 'Refund', place: 'at its row', next: 'Refund' },
  { record: undefined, place: 'where the view begins, without a row', next: 'Pay' },
])('whoever came to a record from another view goes on $place', async ({ record, next }) => {
  draw(<Views record={record} />)
  await userEvent.click(button('Ada'))
  await userEvent.keyboard('{Escape}')
  await expect.poll(focused).toBe(next)
})

test('a key that is held down presses one button, and types and moves on as ever', async () => {
  const remove = installKeyGuard()
  const onPress = vi.fn()
  draw(<Question onPress={onPress} />)
  const notes = page.getByRole('textbox').element() as HTMLTextAreaElement
  notes.focus()
  // The number counts keydowns, of which all but the first are repeats. A textarea isn't among the
  // guard's controls, so three line breaks and three blanks all arrive.
  await userEvent.keyboard('{Enter>3/}{ >3/}')
  expect(notes.value).toBe('\n\n\n   ')
  // The numbers are running totals, since the mock is never reset: Enter takes the count from 0 to
  // 1, and Space from 1 to 2.
  for (const [key, presses] of [
    ['Enter', 1],
    [' ', 2],
  ] as const) {
    ;(button('Start').element() as HTMLElement).focus()
    // Enter clicks on keydown, so its repeats land on Begin, which isn't where the key went down,
    // and are dropped. Space clicks on release, and its repeats on Start are dropped because a
    // button isn't repeatable.
    await userEvent.keyboard(`{${key}>4/}`)
    await expect.element(button('Begin')).toHaveFocus()
    expect(onPress).toHaveBeenCalledTimes(presses - 1)
    // This time the key goes down on Begin itself, so it counts once and the three repeats do
    // nothing.
    await userEvent.keyboard(`{${key}>4/}`)
    expect(onPress).toHaveBeenCalledTimes(presses)
    // Takes the dialog away, so that the next round can start from Start again.
    await userEvent.keyboard('{Escape}')
  }
  remove()
})

test('the keyboard stays in the uppermost layer, and Escape closes one layer at a time', async () => {
  draw(<Screen />)
  const card = button('Card').element() as HTMLElement
  card.focus()
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => document.activeElement?.className).toBe('qm-drawer')
  // The first Tab reaches the resize handle, where two steps to the left widen the drawer from 440
  // to its limit of 460.
  await userEvent.keyboard('{Tab}{ArrowLeft}{ArrowLeft}')
  expect(document.activeElement?.getAttribute('aria-valuenow')).toBe('460')

  await userEvent.keyboard('{Tab}{Enter}')
  const dialog = page.getByRole('dialog', { name: 'Move task' })
  // The dialog itself has the keyboard at first, so the first Tab below reaches its first control.
  expect(document.activeElement).toBe(dialog.element())
  const reached: (string | null | undefined)[] = []
  // Three controls and four presses: the fourth shows that Tab goes round to Close instead of
  // leaving the dialog.
  for (let presses = 0; presses < 4; presses++) {
    await userEvent.keyboard('{Tab}')
    reached.push(focused())
  }
  expect(reached).toEqual(['Close', 'Reason', 'Apply', 'Close'])
  // Going backwards from Close wraps round to the last control.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}')
  expect(focused()).toBe('Apply')
  // Even a call from code can't take the keyboard to something beneath the dialog.
  card.focus()
  expect(focused()).toBe('Apply')

  // The field has a use for Escape of its own.
  await userEvent.keyboard('{Tab}{Tab}{Escape}')
  // Two Tabs led from Apply over Close to Reason, whose handler prevents the default of Escape,
  // and the dialog respects that.
  await expect.element(dialog).toBeInTheDocument()
  // One Tab further, on Apply, nothing claims the key, so the same Escape closes the dialog.
  await userEvent.keyboard('{Tab}{Escape}')
  await expect.element(dialog).not.toBeInTheDocument()
  await expect.poll(focused).toBe('Move')

  // The drawer is now the uppermost layer, so it takes this Escape and hands the keyboard back to
  // Card.
  await userEvent.keyboard('{Escape}')
  await expect.poll(focused).toBe('Card')
  await expect.element(button('Move')).not.toBeInTheDocument()
})

test('a dialog that Escape must not close keeps the key from the drawer beneath', async () => {
  draw(<Screen stubborn />)
  await button('Card').click()
  await button('Move').click()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('dialog')).toBeInTheDocument()
  // Move would be gone if the key had reached the drawer.
  await expect.element(button('Move')).toBeInTheDocument()
})

/**
 * OK removes the task but leaves the dialog open, so the button that opened it disappears before
 * the dialog closes.
 */
function Queue() {
  const [tasks, setTasks] = useState(['One', 'Two'])
  const [asked, setAsked] = useState<string>()
  return (
    <>
      <ul>
        {tasks.map(task => (
          <li key={task}>
            <button type="button" onClick={() => setAsked(task)}>
              {task}
            </button>
          </li>
        ))}
      </ul>
      {asked && (
        <Dialog title="Remove" onClose={() => setAsked(undefined)}>
          <button type="button" onClick={() => setTasks(tasks.filter(task => task !== asked))}>
            OK
          </button>
        </Dialog>
      )}
    </>
  )
}

test('a dialog that removed what opened it leaves the keyboard beside that place', async () => {
  draw(<Queue />)
  ;(button('One').element() as HTMLElement).focus()
  // Enter opens the dialog, two Tabs pass Close and reach OK, the second Enter removes One, and
  // Escape closes the dialog.
  await userEvent.keyboard('{Enter}{Tab}{Tab}{Enter}{Escape}')
  await expect.poll(focused).toBe('Two')
})

test('only a click that began on the backdrop closes the dialog', async () => {
  const onClose = vi.fn()
  draw(
    <Dialog title="Move task" onClose={onClose}>
      <p>Why it moves</p>
    </Dialog>,
  )
  const backdrop = document.querySelector('.qm-backdrop')!
  // Press and click are sent separately, so that they can hit different elements, as when a drag
  // begins in the dialog and ends outside. They must bubble to reach handlers further up.
  const press = (target: Element) => target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  const click = (target: Element) => target.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  press(document.querySelector('.qm-dialog p')!)
  click(backdrop)
  // A click inside the dialog must not close it either.
  click(document.querySelector('.qm-dialog p')!)
  expect(onClose).not.toHaveBeenCalled()
  press(backdrop)
  click(backdrop)
  expect(onClose).toHaveBeenCalledOnce()
})

function Filter() {
  const [open, setOpen] = useState(false)
  const trigger = (
    <button type="button" aria-expanded={open} onClick={() => setOpen(!open)}>
      Status
    </button>
  )
  return (
    <Popover open={open} setOpen={setOpen} trigger={trigger}>
      <button type="button">Done</button>
    </Popover>
  )
}

test('a popover closes on Escape and once one leaves it, not for a menu above it', async () => {
  draw(
    <>
      <Filter />
      <button type="button">Next</button>
    </>,
  )
  const inside = button('Done')
  await button('Status').click()
  await inside.click()
  // Stands for a menu drawn straight into the body, outside the popover's own elements. A press
  // there must not count as leaving the popover.
  const menu = document.body.appendChild(document.createElement('div'))
  menu.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  menu.remove()
  await expect.element(inside).toBeVisible()
  // Also checks the placing: the content begins below the trigger's lower edge.
  expect(inside.element().getBoundingClientRect().top).toBeGreaterThan(
    button('Status').element().getBoundingClientRect().bottom,
  )

  await userEvent.keyboard('{Escape}')
  await expect.element(inside).not.toBeInTheDocument()
  expect(focused()).toBe('Status')

  // Works only because Escape gave the keyboard back to Status.
  await userEvent.keyboard('{Enter}')
  await expect.element(inside).toBeVisible()
  // Unlike the press on the element in the body, one on the page itself closes the popover.
  host.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  await expect.element(inside).not.toBeInTheDocument()

  await button('Status').click()
  await expect.element(inside).toBeVisible()
  await userEvent.keyboard('{Tab}')
  await expect.element(inside).not.toBeInTheDocument()
  // The popover closes because the keyboard moved on, so it must not pull it back to Status.
  expect(focused()).toBe('Next')
})

test('the arrow keys go from card to card, and to the next column that has any', async () => {
  const uninstall = installArrowKeys()
  draw(
    <div style={{ display: 'grid', gridTemplateColumns: 'repeat(3, 100px)', alignItems: 'start' }}>
      {[['A', 'B', 'C'], [], ['D', 'E']].map(column => (
        <div key={column.join()}>
          {column.map(name => (
            <button key={name} type="button" className="qm-card qm-card--interactive">
              {name}
            </button>
          ))}
        </div>
      ))}
    </div>,
  )
  const cards = [...host.querySelectorAll('button')]
  // Equal heights line up the rows of both filled columns, and full width makes the cards of a
  // column overlap sideways, which moving up and down requires.
  for (const card of cards) card.style.cssText = 'display: block; width: 100%; height: 40px'
  cards[0]!.focus()
  const reached: unknown[] = []
  // From A: down to B, right past the empty column to E in the same row, down stays on E, left to
  // B, down to C, and down stays on C. Right then reaches E, which is one row off where D is two,
  // and up ends on D.
  for (const key of ['Down', 'Right', 'Down', 'Left', 'Down', 'Down', 'Right', 'Up']) {
    await userEvent.keyboard(`{Arrow${key}}`)
    reached.push(focused())
  }
  expect(reached.join('')).toBe('BEEBCCED')
  uninstall()
})

test('tooltips name icons and show in full what is cut, and nothing else', async () => {
  const uninstall = installTooltips()
  draw(
    <div style={{ display: 'grid', width: 200, padding: 40 }}>
      <span className="cut">Refund webhook is retried after a 409</span>
      <span className="cut">To Do</span>
      <button type="button" aria-label="Sync" data-tooltip="Last synced never" disabled>
        ↻
      </button>
    </div>,
  )
  const tooltip = page.getByRole('tooltip')
  await userEvent.hover(page.getByText('Refund webhook'))
  await expect.element(tooltip).toHaveTextContent('Refund webhook is retried after a 409')
  // This text fits its element, so moving here hides the first tooltip and brings no other.
  await userEvent.hover(page.getByText('To Do'))
  await expect.element(tooltip).not.toBeInTheDocument()
  await userEvent.hover(button('Sync'), { force: true })
  await expect.element(tooltip).toHaveTextContent('Last synced never')
  // The description is set because the tooltip says something other than the button's label, Sync.
  expect(button('Sync').element().getAttribute('aria-describedby')).toBe(tooltip.element().id)
  // Any keydown hides the tooltip, and Shift alone does nothing else here.
  await userEvent.keyboard('{Shift}')
  await expect.element(tooltip).not.toBeInTheDocument()
  uninstall()
})

test('a button that slides under a resting pointer is named only once the pointer moves', async () => {
  const uninstall = installTooltips()
  // At 300 the button lies clear of the paragraph, and at 0 it covers it, so a redraw slides it
  // under the pointer.
  const screen = (top: number) => (
    <div style={{ position: 'absolute', inset: 0 }}>
      <p>Tickets</p>
      <button
        type="button"
        data-tooltip="Dismiss"
        style={{ position: 'absolute', top, left: 0, width: 400, height: 200 }}
      >
        ×
      </button>
    </div>
  )
  const slid = vi.fn()
  draw(screen(300))
  await userEvent.hover(page.getByText('Tickets'))
  button('×').element().addEventListener('pointerover', slid)
  draw(screen(0))
  // Waits until the browser reports the button under the pointer. Otherwise the check for no
  // tooltip could pass before anything had slid.
  await expect.poll(() => slid).toHaveBeenCalled()
  // Longer than the tooltip's delay of 450 milliseconds, so one that was wrongly due would have
  // appeared by now.
  await new Promise(resolve => setTimeout(resolve, 600))
  expect(page.getByRole('tooltip').query()).toBeNull()
  // A new position within the same button counts as a real move, and only that starts the tooltip.
  await userEvent.hover(button('×'), { position: { x: 30, y: 150 } })
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Dismiss')
  uninstall()
})
