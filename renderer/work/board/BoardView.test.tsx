/*
 * Tests the board view and its move dialog in a real browser, since dragging, focus and scrolling
 * need one. Shared tickets and boards feed a helper that draws the view with a few props changed.
 * Drawing again within one test updates the same view, which is how the tests check what state
 * outlives new props.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Board } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { draw, host } from '../../foundation/testing/draw'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { BoardMoveDialog, type BoardMoveDialogProps } from './BoardMoveDialog'
import { BoardView, type BoardViewProps } from './BoardView'

// The fixed viewport and full-height host bound the height of the columns, so that a long one has
// to scroll.
beforeEach(async () => {
  await page.viewport(1000, 600)
  host.style.cssText = 'display: flex; height: 100%'
})

const statuses: Record<string, Ticket['status']> = {
  todo: { id: 'todo', name: 'To Do', category: 'todo' },
  doing: { id: 'doing', name: 'Doing', category: 'in_progress' },
}
const tickets = [
  sampleTicket({ key: 'PAY-1', title: 'Refund', status: statuses.todo }),
  sampleTicket({ key: 'PAY-2', title: 'Payout', status: statuses.doing, priority: 'high' }),
]
const source = { providerId: 'jira', externalId: '1', url: '' }
const boards = ['Delivery', 'Support'].map(
  (name): Board => ({
    id: name,
    source,
    projectId: 'pay',
    name,
    type: 'scrum',
    columns: ['todo', 'doing'].map(id => ({ id, boardId: name, name: `${name} ${id}`, statusIds: [id] })),
  }),
)
const inputs: BoardViewProps = {
  tickets,
  boards,
  selectedBoardId: 'Delivery',
  boardColumns: [],
  onSelectTicket: () => {},
  onSelectBoard: () => {},
  onRequestMove: () => {},
}
const show = (change: Partial<BoardViewProps> = {}) => draw(<BoardView {...inputs} {...change} />)
const card = (key: string) => page.getByRole('button', { name: key })
const column = (name: string) => page.getByRole('region', { name })
/**
 * Counts the cards in the document, not the tickets that the view was given.
 */
const cardCount = () => host.querySelectorAll('.board-card').length

test('a card dropped on another column asks for the move, on its own column for nothing', async () => {
  const onRequestMove = vi.fn()
  show({ onRequestMove })
  await userEvent.dragAndDrop(card('PAY-1'), column('Delivery todo'))
  expect(onRequestMove).not.toHaveBeenCalled()
  await userEvent.dragAndDrop(card('PAY-1'), column('Delivery doing'))
  expect(onRequestMove.mock.calls).toEqual([[tickets[0], ['doing']]])
  // The view only asks for the move. As the mock changes no ticket, the card has to stay where it
  // was.
  expect(column('Delivery todo').element().textContent).toContain('PAY-1')
  expect(host.querySelector('.board-column--drop, .board-card--dragged')).toBeNull()
})

test('a card may be let go on a column that the pointer has only just entered', () => {
  show()
  // The event must be cancelable, or preventDefault would leave defaultPrevented false.
  const entering = new DragEvent('dragenter', {
    bubbles: true,
    cancelable: true,
    dataTransfer: new DataTransfer(),
  })
  column('Delivery doing').element().dispatchEvent(entering)
  expect(entering.defaultPrevented).toBe(true)
})

test('categories of statuses stand in for columns, and take no cards', () => {
  // Neither the boards nor boardColumns give any columns now, so the view falls back to the four
  // categories.
  show({ boards: boards.map(board => ({ ...board, columns: [] })) })
  expect([...host.querySelectorAll('h3')].map(({ textContent }) => textContent)).toEqual([
    'To Do',
    'In Progress',
    'Done',
    'Other',
  ])
  expect(host.querySelector('[draggable="true"]')).toBeNull()
})

test('filters outlive new tickets, not another board', async () => {
  show()
  await page.getByRole('button', { name: 'Filter', exact: true }).click()
  await page.getByRole('menuitemcheckbox', { name: 'High', exact: true }).click()
  await userEvent.keyboard('{Escape}')
  // Both keys contain 'pay', so it is the High filter that leaves PAY-2 alone.
  await page.getByRole('textbox').fill('pay')
  expect(cardCount()).toBe(1)
  // A new array with the same tickets stands for a refresh, which must not reset the filters.
  show({ tickets: [...tickets] })
  expect(cardCount()).toBe(1)
  await page.getByRole('button', { name: 'Clear search' }).click()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  // The search is already empty here, so the second card returns only because the change of board
  // drops the High filter.
  show({ selectedBoardId: 'Support' })
  expect(cardCount()).toBe(2)
})

test('a column of thousands holds what is in sight, and its last card after scrolling there', async () => {
  const many = Array.from({ length: 5000 }, (_, index) =>
    sampleTicket({ key: `PAY-${index + 1}`, title: 'Refund', status: statuses.todo }),
  )
  show({ tickets: many })
  expect(column('Delivery todo').element().textContent).toContain('5,000')
  const cards = host.querySelector('.board-column__cards')!
  // Scrolls again on each try, because the scroll height may change as more cards are drawn and
  // one jump could stop short of the end.
  await expect
    .poll(() => {
      cards.scrollTop = cards.scrollHeight
      return host.textContent?.includes('PAY-5000')
    })
    .toBe(true)
  // Far fewer than the 5,000 cards may remain in the document once the end is reached.
  await expect.poll(cardCount).toBeLessThan(100)
})

test('the move dialog offers what leads into the column, and waits while Jira writes', async () => {
  const onClose = vi.fn()
  const onMove = vi.fn()
  const transitionOptions = [
    { id: '11', name: 'Start', to: statuses.doing! },
    { id: '12', name: 'Stop', to: statuses.todo! },
    { id: '13', name: 'Resume', to: statuses.doing! },
  ]
  const metadata = { transitionOptions } as BoardMoveDialogProps['metadata']
  const ask = (change: Partial<BoardMoveDialogProps>) =>
    draw(
      <BoardMoveDialog
        ticket={tickets[0]!}
        moveState="idle"
        targetStatusIds={['doing']}
        onClose={onClose}
        onMove={onMove}
        {...change}
      />,
    )
  // A locator is looked up afresh at each use, so this one keeps working when the dialog is drawn
  // again.
  const move = page.getByRole('button', { name: 'Move Task' })
  const dialog = () => page.getByRole('dialog').element().textContent

  ask({ moveState: 'loading' })
  expect(dialog()).toContain('Loading available transitions...')
  // No transition leads to 'elsewhere', so the filtered list is empty although the metadata has
  // three.
  ask({ metadata, targetStatusIds: ['elsewhere'] })
  expect(dialog()).toContain('Jira did not return any available transitions for this task.')
  ask({ metadata })
  await expect.element(move).toBeDisabled()
  expect(page.getByRole('radio').all()).toHaveLength(2)
  await page.getByRole('radio', { name: 'Start' }).click()
  expect(dialog()).toContain('Confirm move to Doing. QuartzMill will write this transition to Jira.')
  await move.click()
  expect(onMove).toHaveBeenLastCalledWith('11')

  // A single transition needs no choice.
  ask({ metadata, targetStatusIds: ['todo'] })
  expect(page.getByRole('radio').all()).toHaveLength(0)
  await move.click()
  expect(onMove).toHaveBeenLastCalledWith('12')

  // The earlier choice of '11' still holds for PAY-1, so it is the saving state that disables Move
  // Task here.
  ask({ metadata, moveState: 'saving' })
  for (const name of ['Close', 'Cancel', 'Move Task'])
    await expect.element(page.getByRole('button', { name })).toBeDisabled()
  await userEvent.keyboard('{Escape}')
  expect(onClose).not.toHaveBeenCalled()

  // PAY-2 is offered the same two transitions, but the choice was made for PAY-1 and must not
  // carry over.
  ask({ metadata, ticket: tickets[1] })
  await expect.element(move).toBeDisabled()
})
