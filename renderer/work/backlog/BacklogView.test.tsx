/*
 * Tests the backlog view as a whole in a real browser, with its stylesheet, since dragging, focus
 * and widths depend on the layout. Only the back end is replaced, by a spy on window.quartzMill,
 * so the view, its state and the model work together. The tests play the owner of the view: a new
 * order arrives through onReorderTickets and has to be passed back in as tickets to be seen.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { draw, host } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { BacklogView, type BacklogViewProps } from './BacklogView'

// One test makes the page smaller, so each test sets the size anew and doesn't depend on the one
// before.
beforeEach(async () => {
  await page.viewport(1000, 600)
  host.style.cssText = 'display: flex; height: 100%'
})

/**
 * The rank is the place in the list, so the rows appear in the order in which the keys are
 * written.
 */
const ranked = (keys: string[]) =>
  keys.map((key, index) => sampleTicket({ key, customFields: { rank: index } }))
/**
 * B-1 stands between the others so that a search for "a-" takes a row out of the middle.
 */
const tickets = ranked(['A-1', 'B-1', 'A-2', 'A-3'])
const inputs: BacklogViewProps = {
  tickets,
  sprints: [
    {
      id: 'S1',
      source: { providerId: 'jira', externalId: '1', url: '' },
      projectId: 'pay',
      name: 'Sprint 1',
      state: 'active',
    },
  ],
  jiraConnected: true,
  sprintReport: null,
  onSelectTicket: () => {},
  onReorderTickets: () => {},
  onTakePerson: () => {},
}
/**
 * Each call starts from inputs again, so a prop from an earlier call is gone unless it is passed
 * once more.
 */
const show = (change: Partial<BacklogViewProps> = {}) => draw(<BacklogView {...inputs} {...change} />)
const row = (key: string | RegExp) => page.getByRole('button', { name: key })
/**
 * Reads the page from top to bottom across all sections; rows of a folded section are not in it.
 */
const shownKeys = () =>
  [...host.querySelectorAll('.backlog-row > .key')].map(({ textContent }) => textContent)

/**
 * Stands in for the whole bridge, with ranking as its only method. The property is configurable so
 * that a later test can define it again.
 */
function answerRank(rankJiraTicket: (input: unknown) => Promise<Ticket[]>) {
  const spy = vi.fn(rankJiraTicket)
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: { rankJiraTicket: spy } })
  return spy
}

test('a dropped row takes its place among the rows in sight, which stay as filtered until another project', async () => {
  const reordered = ranked(['B-1', 'A-2', 'A-1', 'A-3'])
  const rank = answerRank(async () => reordered)
  const onReorderTickets = vi.fn((next: Ticket[]) => show({ tickets: next }))
  show({ onReorderTickets })
  await page.getByRole('textbox', { name: 'Search backlog' }).fill('a-')
  expect(shownKeys()).toEqual(['A-1', 'A-2', 'A-3'])

  await userEvent.dragAndDrop(row('A-1'), row('A-2'))
  // A-1 comes from above, so it lands behind A-2 and thus before A-3, and both neighbours are
  // named.
  expect(rank.mock.calls).toEqual([[{ ticketId: 'A-1', beforeTicketId: 'A-3', afterTicketId: 'A-2' }]])
  await expect.poll(shownKeys).toEqual(['A-2', 'A-1', 'A-3'])

  // The search for "a-" hid B-1 before. That SHIP-1 is shown means the search went away with the
  // old project.
  show({ tickets: [sampleTicket({ key: 'SHIP-1', projectId: 'ship' })] })
  expect(shownKeys()).toEqual(['SHIP-1'])
})

test('Alt and an arrow key move the row that has the keyboard, further the more often they are pressed', async () => {
  // Held answers keep the first request open while more keys are pressed. There are just two, so a
  // third request would fail.
  const [first, second] = [heldAnswer<Ticket[]>(), heldAnswer<Ticket[]>()]
  const answers = [first, second]
  const rank = answerRank(() => answers.shift()!.answer)
  // 32 rows are more than the 30 of one part: A-28 starts in the first part, and the last place is
  // in the second.
  const keys = Array.from({ length: 32 }, (_, index) => `A-${index}`)
  const onReorderTickets = (next: Ticket[]) => show({ tickets: next, onReorderTickets })
  // SHIP-1 belongs to another project. The last place for A-28 is still behind A-31, and the
  // spoken count is 32, not 33.
  onReorderTickets([...ranked(keys), sampleTicket({ key: 'SHIP-1', projectId: 'ship' })])

  // Looked up at each call, because the row is another element after it has changed parts.
  const moved = () => row(/^A-28 /).element() as HTMLElement
  moved().focus()
  // Four presses, though only three rows lie below A-28, so the last one has nowhere to go.
  await userEvent.keyboard('{Alt>}{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}{/Alt}')
  // The first press is sent at once; the others wait for its answer.
  expect(rank.mock.calls).toEqual([[{ ticketId: 'A-28', beforeTicketId: 'A-30', afterTicketId: 'A-29' }]])
  first.give(ranked([...keys.slice(0, 28), 'A-29', 'A-28', 'A-30', 'A-31']))
  // The waiting presses become one request. From A-29, A-28, A-30, A-31 the row goes to the end,
  // so no ticket is named behind it.
  await expect.poll(() => rank.mock.lastCall).toEqual([{ ticketId: 'A-28', afterTicketId: 'A-31' }])
  // The row moves into the next part of the list, where it is another element.
  second.give(ranked([...keys.slice(0, 28), 'A-29', 'A-30', 'A-31', 'A-28']))
  await expect.poll(() => shownKeys().at(-1)).toBe('A-28')
  await expect.element(page.getByText('A-28, 32 of 32')).toBeInTheDocument()
  expect(document.activeElement).toBe(moved())
})

test('a refused order is said and changes nothing', async () => {
  const refusal = 'Jira credentials are missing. Reconnect Jira and try again.'
  const rank = answerRank(async () => {
    // Electron wraps an error from the main process in text like this; the alert has to contain
    // the refusal itself.
    throw new Error(`Error invoking remote method 'jira:rankTicket': Error: ${refusal}`)
  })
  // Being in Sprint 1, C-1 lies in another section than A-1, so the drop is refused without a
  // request.
  const planned = sampleTicket({ key: 'C-1', sprint: { id: 'S1', name: 'Sprint 1' } })
  show({ tickets: [...tickets, planned] })
  await userEvent.dragAndDrop(row('C-1'), row('A-1'))
  const alert = page.getByRole('alert')
  await expect.element(alert).toHaveTextContent('Drag within the same backlog section to update Jira order.')
  expect(rank).not.toHaveBeenCalled()

  await userEvent.dragAndDrop(row('A-3'), row('A-1'))
  await expect.element(alert).toHaveTextContent(refusal)
  // At the top there is no row above, so afterTicketId is left out.
  expect(rank.mock.calls).toEqual([[{ ticketId: 'A-3', beforeTicketId: 'A-1' }]])
  expect(shownKeys()).toEqual(['C-1', 'A-1', 'B-1', 'A-2', 'A-3'])
})

test('sections fold, and an empty one says so', async () => {
  show()
  // The two totals are neighbouring elements, so their text joins without a space.
  expect(host.textContent).toContain('4 issues1 sprint')
  expect(page.getByRole('region', { name: 'Sprint 1' }).element().textContent).toContain('No issues')
  await page.getByRole('button', { name: 'Collapse Backlog' }).click()
  expect(shownKeys()).toEqual([])
  await page.getByRole('button', { name: 'Expand Backlog' }).click()
  expect(shownKeys()).toHaveLength(4)
})

test('on a zoomed page there is room to search', async () => {
  await page.viewport(724, 540)
  show()
  // The width is measured, not read from a style, so it shows what the layout really leaves for
  // the field.
  expect(page.getByRole('textbox', { name: 'Search backlog' }).element().clientWidth).toBeGreaterThan(120)
})

test('another screen can ask for the tickets of one person', async () => {
  const assignee = { id: 'ines', displayName: 'Ines' }
  const theirs = [sampleTicket({ key: 'A-1', assignee }), sampleTicket({ key: 'A-2' })]
  const onTakePerson = vi.fn()
  show({ tickets: theirs, person: { id: 'ines' }, onTakePerson })
  await expect.element(row('A-2')).not.toBeInTheDocument()
  await expect.element(row('A-1')).toBeVisible()
  // The spy doesn't clear person, and still the request is taken just once.
  expect(onTakePerson).toHaveBeenCalledOnce()
})
