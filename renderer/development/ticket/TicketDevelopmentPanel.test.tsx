/*
 * Draws the panel in a real browser against a mocked bridge and follows a commit from search to
 * link to list. The first test goes on with one panel through a refusal, a second try, a sync,
 * Escape and a change of ticket, so its steps depend on their order. The second covers a search
 * that fails.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw, host } from '../../foundation/testing/draw'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { answerWith, commitOf } from '../testing/answerWith'
import { TicketDevelopmentPanel } from './TicketDevelopmentPanel'

test('a commit found by hand joins the ticket, as those of a sync do, and a refused link says why', async () => {
  const linked = [commitOf('old')]
  const searchGitLabCommits = vi.fn(async () => [commitOf('new')])
  const linkGitLabCommitTicket = vi
    .fn()
    .mockRejectedValueOnce(new Error("Error invoking remote method 'x': Error: Ticket not found."))
    .mockImplementation(async () => {
      // Linking changes nothing but this array, so the panel can show the new commit only by
      // listing again.
      linked.unshift(commitOf('new'))
      return []
    })
  answerWith({
    searchGitLabCommits,
    linkGitLabCommitTicket,
    // A copy, so that a later `unshift` doesn't change a list that the panel already holds.
    listGitLabCommitsForTicket: async () => [...linked],
  })
  const ticket = sampleTicket({ key: 'PAY-1' })
  const onOpenCommit = vi.fn()
  const panel = (shown = ticket, syncedAt = '') => (
    <TicketDevelopmentPanel
      ticket={shown}
      gitlabConnected
      syncedAt={syncedAt}
      jiraConnected
      onOpenCommit={onOpenCommit}
    />
  )
  draw(panel())
  await page.getByRole('button', { name: 'Link commit' }).click()
  await page.getByRole('textbox').fill('  new ')
  const found = page.getByRole('button', { name: 'new Change new — Ines' })
  await found.click()
  await expect.element(page.getByText('Ticket not found.')).toBeInTheDocument()
  // The refusal left the form and its results in place, so the same button can be pressed again.
  await found.click()
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
  // One search for both presses, with the spaces trimmed from the typed text.
  expect(searchGitLabCommits.mock.calls).toEqual([['new', 8]])
  expect(linkGitLabCommitTicket).toHaveBeenLastCalledWith({
    commitId: 'new',
    ticketId: ticket.id,
    jiraKey: 'PAY-1',
  })
  expect([...host.querySelectorAll('li')].map(item => item.textContent)).toEqual([
    'new Change new — Ines',
    'old Change old — Ines',
  ])
  // The form is gone, so the same name now finds the row in the ticket's list.
  await found.click()
  expect(onOpenCommit).toHaveBeenCalledWith(commitOf('new'))

  linked.unshift(commitOf('synced'))
  // The ticket is the same and just `syncedAt` differs, which has to be enough to list again.
  draw(panel(ticket, 'now'))
  await expect.element(page.getByRole('button', { name: 'synced Change synced — Ines' })).toBeVisible()

  await page.getByRole('button', { name: 'Link commit' }).click()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Link commit' })).toHaveFocus()

  await page.getByRole('button', { name: 'Link commit' }).click()
  // Another ticket must not inherit the open form.
  draw(panel(sampleTicket({ key: 'PAY-2' })))
  expect(page.getByRole('textbox').query()).toBeNull()
})

test('a search for commits that fails says why, instead of nothing', async () => {
  answerWith({
    searchGitLabCommits: () => Promise.reject(new Error('The disk is full.')),
    listGitLabCommitsForTicket: async () => [],
  })
  draw(<TicketDevelopmentPanel ticket={sampleTicket({ key: 'PAY-1' })} gitlabConnected jiraConnected />)
  await page.getByRole('button', { name: 'Link commit' }).click()
  await page.getByRole('textbox').fill('ledger')
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.')
})
