/*
 * Drives the ticket editor in a real browser page against a back end that answers only when a test
 * tells it to. That lets a test put a reply before, between or after other steps, such as typing,
 * switching to another ticket or unmounting. Each test draws a ticket, settles the questions it
 * has raised by their position in the list, and then reads the page. Drafts outlive the
 * components, so they are cleared before each test.
 */
import '../../foundation/look/index.css'
import { type ComponentProps, useRef, useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Ticket, TicketEditMetadata } from '../../../shared/jira/jiraTickets'
import { draw, host } from '../../foundation/testing/draw'
import { visitOtherWindow } from '../../foundation/testing/visitOtherWindow'
import { readUnsaved } from '../../foundation/unsaved'
import { forgetDrafts } from '../../foundation/useDraft'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { TaskDetail } from './TaskDetail'
import { TicketDetailDrawer } from './TicketDetailDrawer'

const markdown = (body: string) => ({ format: 'markdown' as const, body })
/**
 * The starting point of most edits below: a typed title or description is a change only as long as
 * it differs from these texts.
 */
const refund = sampleTicket({ key: 'PAY-1', title: 'Refund twice', description: markdown('Old steps') })
/**
 * The underscore is there because export is a reserved word.
 */
const export_ = sampleTicket({ key: 'PAY-2', title: 'Export times out' })
/**
 * Serves both as the target of the transition and, later, as the status that a ticket has reached.
 */
const inReview = { id: 'review', name: 'In Review', category: 'in_progress' as const }

/**
 * Everything may be edited, but the only real choice is transition '31', which leads to In Review.
 */
const choices = (ticketId: string): TicketEditMetadata => ({
  ticketId,
  editableFields: { title: true, description: true, labels: true, priority: true, assignee: true },
  priorityOptions: [],
  assigneeOptions: [],
  transitionOptions: [{ id: '31', name: 'Review', to: inReview }],
})

/** Something the back end is asked for, answered when a test says so. */
function question<Reply>() {
  // In the order of the calls: asked[0] belongs to the first question, and at(-1) to the newest.
  const asked: { resolve: (reply: Reply) => void; reject: (error: unknown) => void }[] = []
  const ask = vi.fn(
    (..._input: unknown[]) => new Promise<Reply>((resolve, reject) => asked.push({ resolve, reject })),
  )
  return { ask, asked }
}

/**
 * Replaced before each test, so positions in asked start at 0 every time.
 */
let metadata: ReturnType<typeof question<TicketEditMetadata>>
let update: ReturnType<typeof question<void>>
let addComment: ReturnType<typeof question<void>>

beforeEach(() => {
  // Text that was typed survives an unmount, and would otherwise leak from one test into the next.
  forgetDrafts()
  metadata = question()
  update = question()
  addComment = question()
  // Without configurable the second test would fail here, as a property defined that way can't be
  // defined again with another value. Saves and comments don't pass through this object: they go
  // through the props in detail.
  Object.defineProperty(window, 'quartzMill', {
    configurable: true,
    value: { getJiraEditMetadata: metadata.ask },
  })
})

const nothing = () => {}
/**
 * The props come last, so a test can replace any of the defaults.
 */
const detail = (ticket: Ticket, props?: Partial<ComponentProps<typeof TaskDetail>>) => (
  <TaskDetail
    ticket={ticket}
    comments={[]}
    commentState="idle"
    onClose={nothing}
    onRefreshComments={nothing}
    onAddComment={addComment.ask}
    onUpdateTicket={update.ask}
    {...props}
  />
)
/**
 * Drawing again updates what is on the page, which is how a test brings a fresh copy of a ticket
 * or switches to another one.
 */
const show = (ticket: Ticket) => draw(detail(ticket))
const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = (name: string) => page.getByRole('textbox', { name, exact: true })
const status = () => page.getByRole('combobox', { name: 'Status' })
const heading = () => document.querySelector('h2')?.textContent
/**
 * Reads only the bar with the buttons. The note after a finished save is itself the element with
 * the class save-bar, so it doesn't match, and undefined here means that no change is waiting.
 */
const bar = () => document.querySelector('.save-bar > p')?.textContent

/** Shows a ticket that Jira lets one edit, and opens its description. */
async function open(ticket: Ticket) {
  show(ticket)
  // The edit button has no effect before this answer, so it has to come before the click.
  metadata.asked.at(-1)!.resolve(choices(ticket.id))
  await button('Edit description').click()
}

test('a fresh copy of the ticket takes nothing from what is being typed', async () => {
  await open(refund)
  await field('Description').fill('New steps')
  // The title and labels weren't touched here and simply follow Jira. The description changed on
  // both sides, so their text is put before the typed one, with an empty line between.
  show({ ...refund, title: 'Refund paid twice', description: markdown('Their steps'), labels: ['ledger'] })
  await expect.element(field('Description')).toHaveValue('Their steps\n\nNew steps')
  expect([heading(), button('ledger').query()?.textContent, bar()]).toEqual([
    'Refund paid twice',
    'ledger',
    'Someone else changed the same text in Jira. Both versions stand there now: keep what you need.',
  ])

  // The bar looks for the closest ancestor with a tabindex when it goes. This gives it one, and
  // the expectation below checks that the keyboard lands there.
  host.tabIndex = -1
  await button('Discard').click()
  // The dialog has a Discard button too, so the search is narrowed to the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Discard' }).click()
  await expect.element(page.getByText('Their steps')).toBeInTheDocument()
  expect(document.activeElement).toBe(host)

  // Another ticket shows neither the message nor the bar of the first one.
  show(export_)
  expect([heading(), document.querySelector('.save-bar')]).toEqual(['Export times out', null])
})

test('after a save only what was typed since then is still a change', async () => {
  await open(refund)
  await field('Description').fill('New steps')
  await button('Refund twice').click()
  await userEvent.keyboard(', again{Enter}')
  await button('Save to Jira').click()
  // Both edits travel in one call. The description brings along the text it was based on.
  expect(update.ask.mock.calls).toEqual([
    [
      {
        ticketId: 'PAY-1',
        patch: { title: 'Refund twice, again', description: 'New steps' },
        baseDescription: 'Old steps',
      },
    ],
  ])
  // The save is still open, so Discard is locked, yet the title can be edited further.
  await expect.element(button('Discard')).toBeDisabled()
  await button('Refund twice, again').click()
  await userEvent.keyboard(' and again{Enter}')

  // Jira may write a text in another way than it was sent.
  const saved = { ...refund, title: 'Refund twice, again', description: markdown('New steps.') }
  // The fresh copy arrives before the save is answered. Its description ends in a full stop that
  // was never typed, and this must not count as an edit.
  show(saved)
  update.asked[0]!.resolve()
  await expect.element(page.getByText('New steps.')).toBeInTheDocument()
  // Only the title that was typed during the save is left, hence a count of 1.
  expect([heading(), bar()]).toEqual(['Refund twice, again and again', '1 unsaved change'])

  await button('Save to Jira').click()
  // Without a description in the patch no baseDescription is sent either.
  expect(update.ask.mock.lastCall).toEqual([
    { ticketId: 'PAY-1', patch: { title: 'Refund twice, again and again' } },
  ])
  update.asked[1]!.resolve()
  show({ ...saved, title: 'Refund twice, again and again' })
  // This note needs a count of 0, which is reached once the ticket carries the last title.
  await expect.element(page.getByText('Saved to Jira.')).toBeInTheDocument()
})

test('edit choices count only for the ticket and the status they were asked for', async () => {
  show(refund)
  show(export_)
  // A late answer for PAY-1 while PAY-2 is on the page: it must not unlock anything.
  metadata.asked[0]!.resolve(choices('PAY-1'))
  await expect.element(button('Edit description')).toHaveAttribute('aria-disabled')

  metadata.asked[1]!.resolve(choices('PAY-2'))
  await status().click()
  await page.getByRole('option', { name: 'In Review' }).click()
  expect(bar()).toBe('1 unsaved change')
  // The choice is kept across an unmount. Its name shows again before the options are loaded,
  // since the name is stored along with the id.
  draw(null)
  show(export_)
  await expect.element(status()).toHaveTextContent('In Review')
  metadata.asked[2]!.resolve(choices('PAY-2'))
  await expect.element(status()).not.toHaveAttribute('aria-disabled')

  // The transition was a way out of a status that the ticket no longer has.
  show({ ...export_, status: inReview })
  await expect.element(status()).toHaveAttribute('aria-disabled')
  // The new status raises a new question for the same ticket, and the chosen transition is
  // dropped.
  expect([metadata.ask.mock.lastCall, bar()]).toEqual([['PAY-2'], undefined])
  await button('Edit description').click()
  metadata.asked[3]!.reject(new Error('Jira is out of reach.'))
  await expect.element(status()).toBeDisabled()
  // Only the transitions are lost with the failed answer. The right to edit the description comes
  // from the earlier one and still holds.
  await expect.element(field('Description')).toBeEnabled()
})

test('while Jira takes its time the controls are there, and busy; without an answer the ticket is read only', async () => {
  show(refund)
  for (const name of ['Refund twice', '+ Add labels', 'Edit description']) {
    // Without force the click would wait for the button to become enabled. Finding the button
    // under the same name afterwards shows that no editor was opened.
    await button(name).click({ force: true })
    await expect.element(button(name)).toHaveAttribute('aria-disabled')
  }
  await status().click({ force: true })
  expect(page.getByRole('option').query()).toBeNull()
  metadata.asked[0]!.reject(new Error('Jira is out of reach.'))
  // After the failure the title is plain text instead of a button.
  await expect.element(button('Refund twice')).not.toBeInTheDocument()
  await expect.element(status()).toBeDisabled()
})

test('a failed save and a failed comment say why, and keep the text', async () => {
  await open(refund)
  await field('Description').fill('New steps')
  await button('Save to Jira').click()
  // Electron wraps an error from the main process in this prefix; only the last part should reach
  // the reader.
  update.asked[0]!.reject(
    new Error("Error invoking remote method 'jira:updateTicket': Error: Jira refused the description."),
  )
  await expect.poll(bar).toBe('Jira refused the description.')
  // The button stays focused while it is busy, so a second try needs no new search for it.
  expect(document.activeElement?.textContent).toBe('Save to Jira')
  await button('Save to Jira').click()
  // A rejection without an error falls back to a general sentence.
  update.asked[1]!.reject(undefined)
  await expect.poll(bar).toBe('Unable to update Jira task.')
  await expect.element(field('Description')).toHaveValue('New steps')

  // Two spaces are nothing to send, by key or by button.
  await userEvent.type(field('Comment'), '  {Control>}{Enter}{/Control}')
  await expect.element(button('Comment')).toBeDisabled()
  // The second Enter comes while the first comment is still on its way. One call with 'Done' shows
  // that it was ignored, and that the leading spaces were cut off.
  await userEvent.type(field('Comment'), 'Done{Control>}{Enter}{Enter}{/Control}')
  expect(addComment.ask.mock.calls).toEqual([['Done']])
  addComment.asked[0]!.reject(undefined)
  await expect.element(page.getByText('Unable to add comment.')).toBeInTheDocument()
  await button('Comment').click()
  addComment.asked[1]!.resolve()
  await expect.element(field('Comment')).toHaveValue('')
})

test('what was typed stays with its ticket, whatever is shown meanwhile', async () => {
  await open(refund)
  await field('Description').fill('New steps')
  await field('Comment').fill('Paid')
  await button('Comment').click()
  show(export_)
  await expect.element(field('Comment')).toHaveValue('')
  expect(bar()).toBeUndefined()
  // The refusal comes while another ticket is shown; the text must still be there on return.
  addComment.asked[0]!.reject(new Error('Jira refused the comment.'))

  draw(null)
  // The drafts of PAY-1 have to outlive this call, as the next expectations find both texts again.
  forgetDrafts({ onReload: true })
  show({ ...refund, labels: ['ledger'] })
  metadata.asked.at(-1)!.resolve(choices('PAY-1'))
  await expect.element(field('Description')).toHaveValue('New steps')
  await expect.element(field('Comment')).toHaveValue('Paid')
  expect(bar()).toBe('1 unsaved change')

  await button('Save to Jira').click()
  show(export_)
  update.asked[0]!.resolve()
  // The answer reaches a ticket that is no longer on the page, and still clears its saved
  // description. The refused comment is the only thing left.
  await expect.poll(() => [...readUnsaved().keys()]).toEqual(['comment PAY-1'])
  show({ ...refund, description: markdown('New steps') })
  expect(bar()).toBeUndefined()
})

test('a description that was only opened is closed with its ticket, one that is being saved is not', async () => {
  await open(refund)
  show(export_)
  show(refund)
  // Nothing was typed, so there is no reason to open the field again.
  expect(field('Description').query()).toBeNull()

  metadata.asked.at(-1)!.resolve(choices('PAY-1'))
  await button('Edit description').click()
  await field('Description').fill('New steps')
  await button('Save to Jira').click()
  // Back to the text from before the save. Once 'New steps' is saved, that old text is a change
  // again, and must not be taken for an untouched field.
  await field('Description').fill('Old steps')
  show(export_)
  update.asked[0]!.resolve()
  show({ ...refund, description: markdown('New steps') })
  await expect.element(field('Description')).toHaveValue('Old steps')
  expect(bar()).toBe('1 unsaved change')
})

test('a refused status leaves only the status to be saved', async () => {
  await open(refund)
  await field('Description').fill('New steps')
  await status().click()
  await page.getByRole('option', { name: 'In Review' }).click()
  await button('Save to Jira').click()
  update.asked[0]!.reject(new Error('Saved, but Jira refused the status: Resolution is required.'))
  await expect.poll(bar).toBe('Saved, but Jira refused the status: Resolution is required.')
  await button('Save to Jira').click()
  // The description was accepted before the status was refused, so sending it again would be
  // wrong.
  expect(update.ask.mock.lastCall).toEqual([{ ticketId: 'PAY-1', patch: { transitionId: '31' } }])
})

const onClose = vi.fn()

/**
 * Holds the state that the drawer expects from its parent, so that a close really takes the drawer
 * off the page.
 */
function Canvas() {
  const canvas = useRef<HTMLDivElement>(null)
  const [isOpen, setOpen] = useState(true)
  const [width, setWidth] = useState(440)
  const close = () => {
    onClose()
    setOpen(false)
  }
  return (
    <div ref={canvas} style={{ position: 'absolute', inset: 0 }}>
      <TicketDetailDrawer
        ticket={refund}
        anchorRef={canvas}
        open={isOpen}
        width={width}
        onWidthChange={setWidth}
        onClose={close}
      >
        {detail(refund, { onClose: close })}
      </TicketDetailDrawer>
    </div>
  )
}

test('Escape closes the drawer only when nothing inside has a use for it', async () => {
  draw(<Canvas />)
  metadata.asked.at(-1)!.resolve(choices('PAY-1'))

  await button('Refund twice').click()
  await userEvent.keyboard(' or thrice')
  visitOtherWindow()
  await userEvent.keyboard('{Escape}')
  // The first Escape ends the title editor, drops ' or thrice' and returns the keyboard to the
  // title.
  expect([heading(), document.activeElement?.textContent]).toEqual(['Refund twice', 'Refund twice'])

  await status().click()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('option').first()).not.toBeInTheDocument()

  await userEvent.type(field('Comment'), 'Half a sentence{Escape}')
  // So far Escape was used up three times: by the title, by the open list and by the half-written
  // comment.
  expect(onClose).not.toHaveBeenCalled()

  // A second Escape in the same field does reach the drawer.
  await userEvent.keyboard('{Escape}')
  await expect.element(field('Comment')).not.toBeInTheDocument()
})

test('whoever answers on a service project is told who reads it', () => {
  const told = () => page.getByText('Customers can read this.').query()
  draw(detail(refund))
  expect(told()).toBeNull()
  draw(detail(refund, { customersRead: true }))
  // The hint must be tied to the field by its id, so that a screen reader reads it out along with
  // the field.
  expect(field('Comment').element().getAttribute('aria-describedby')).toBe(told()!.id)
})

test("comments that can't be read are not told to be missing", async () => {
  const failure = { commentState: 'error', commentMessage: 'The disk is full.' } as const
  // The list is empty although the ticket counts 2 comments, so the failure has to be shown in
  // place of the empty note.
  draw(detail({ ...refund, commentCount: 2 }, failure))
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.')
  expect(document.body.textContent).not.toContain('No comments yet')
})
