import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { AgentProposal, ProposalApplyResult } from '../../../shared/assistant/proposals'
import { draw, host } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { ProposalsQueue } from './ProposalsQueue'

const ticket = sampleTicket({ key: 'PAY-1', description: { format: 'markdown', body: 'One\n\nTwo' } })
/**
 * The id doubles as the title, so that a test can find the card of a page by its id.
 */
const proposalOf = (id: string, fields: Partial<AgentProposal> = {}): AgentProposal => ({
  id,
  kind: 'doc_draft',
  title: id,
  contentMarkdown: 'Text',
  state: 'pending',
  createdAt: '2027-03-05T15:07:00Z',
  updatedAt: '2027-03-05T15:07:00Z',
  ...fields,
})

function show(proposals: AgentProposal[]) {
  // One held answer per proposal lets two requests be open at once and end in either order.
  const answers = Object.fromEntries(proposals.map(({ id }) => [id, heldAnswer<ProposalApplyResult>()]))
  // Changes the stored proposal itself, so the next listing reports the new state and the queue
  // filters it out.
  const resolve = (id: string, state: AgentProposal['state']) => {
    const proposal = proposals.find(each => each.id === id)!
    return Object.assign(proposal, { state })
  }
  // Does nothing until the queue subscribes and puts its own listener here.
  let tell: (event: { progress: object }) => void = () => {}
  const bridge = {
    onAgentTurnProgress(listener: typeof tell) {
      tell = listener
      return () => {}
    },
    // Hands out copies, so that a later change of state reaches the queue only when it lists
    // again.
    listAgentProposals: async () => proposals.map(proposal => ({ ...proposal })),
    applyAgentProposal: (id: string) => answers[id]!.answer,
    dismissAgentProposal: async (id: string) => resolve(id, 'dismissed'),
  }
  // Has to come before draw, because the queue lists proposals and subscribes to progress as soon
  // as it is mounted.
  Object.assign(window, { quartzMill: bridge })
  const onNews = vi.fn()
  const onProposalResolved = vi.fn()
  draw(
    <ProposalsQueue
      tickets={[ticket]}
      customersRead={() => true}
      onProposalResolved={onProposalResolved}
      onNews={onNews}
    />,
  )
  return {
    /** Adds a proposal while the queue is shown, as the assistant in the side panel does. */
    propose(proposal: AgentProposal) {
      // The order matters: the tool's start only marks that a proposal is coming, and the next
      // progress of another kind makes the queue list again. By then the proposal must be in the
      // array.
      tell({ progress: { kind: 'tool', toolName: 'propose_doc_draft' } })
      proposals.push(proposal)
      tell({ progress: { kind: 'status', message: '' } })
    },
    onNews,
    onProposalResolved,
    fail: (id: string, message: string) => answers[id]!.fail(new Error(message)),
    applied: (id: string, detail?: string) => answers[id]!.give({ proposal: resolve(id, 'applied'), detail }),
  }
}

const card = (name: string) => page.getByRole('article').filter({ hasText: name })
const apply = (name: string) => card(name).getByRole('button', { name: 'Apply' })

// Three of the five count: "elsewhere" targets a ticket that isn't shown and "old" is no longer
// pending. The draft has no target, so it is listed whatever the tickets are.
test('only what waits for this space is listed, with what it would change', async () => {
  const { propose } = show([
    proposalOf('update', {
      kind: 'ticket_update',
      targetId: ticket.id,
      targetLabel: 'PAY-1 Refund',
      contentMarkdown: 'One\n\nThree',
    }),
    proposalOf('draft', { title: undefined, spaceKey: 'ENG' }),
    proposalOf('answer', { kind: 'comment', targetId: ticket.id, targetLabel: 'PAY-1 answer' }),
    proposalOf('elsewhere', { kind: 'comment', targetId: 'another' }),
    proposalOf('old', { state: 'applied' }),
  ])
  await expect.element(page.getByRole('heading', { name: 'Agent proposals (3)' })).toBeVisible()
  await expect.element(card('Untitled page → ENG')).toBeVisible()
  await expect.element(card('Customers can read this.')).toHaveTextContent('PAY-1 answer')
  propose(proposalOf('Written just now'))
  await expect.element(card('Written just now')).toBeVisible()
  await page.getByRole('button', { name: 'PAY-1 Refund' }).click()
  // The card compares the ticket's "One, blank, Two" with the proposed "One, blank, Three": two
  // rows stay, one goes and one comes.
  const rows = [...host.querySelectorAll('.line-diff > li')].map(({ textContent }) => textContent?.trim())
  expect(rows).toEqual(['One', '', '−Two', '+Three'])
})

test('each is applied once, whatever happens to the others', async () => {
  const { fail, applied, onNews, onProposalResolved } = show(['first', 'second'].map(id => proposalOf(id)))
  await apply('first').click()
  await apply('second').click()
  // The second request fails while the first is still open. Only the failed one's button may be
  // released.
  fail('second', 'Confluence did not answer.')
  await expect.element(page.getByRole('status')).toHaveTextContent('Confluence did not answer.')
  await expect.element(apply('second')).toBeEnabled()
  await expect.element(apply('first')).toBeDisabled()

  applied('first', 'Draft page created.')
  await expect.element(page.getByRole('status')).toHaveTextContent('Draft page created.')
  await expect.element(card('first')).not.toBeInTheDocument()
  expect(onProposalResolved).toHaveBeenCalledWith(expect.objectContaining({ id: 'first', state: 'applied' }))
  // The second card still stands, so the queue shows the news itself and passes nothing on.
  expect(onNews).not.toHaveBeenCalled()

  await card('second').getByRole('button', { name: 'Dismiss' }).click()
  // A dismissal brings no text, and with no cards left the queue draws nothing at all.
  await expect.poll(() => host.textContent).toBe('')
})

test('the keyboard goes on at the next one, where a second press changes nothing', async () => {
  const { applied } = show(['first', 'second'].map(id => proposalOf(id)))
  await apply('first').click()
  applied('first')
  // Focus lands on the card's toggle rather than on its Apply button, so pressing the key again
  // merely unfolds the card.
  await expect.element(card('second').getByRole('button', { name: 'Doc draft second' })).toHaveFocus()
})

test('what may have arrived already is applied again only by somebody who looked', async () => {
  const { applied, onProposalResolved } = show([proposalOf('lost', { sentAt: '2027-03-05T15:08:00Z' })])
  await expect.element(card('lost')).toHaveTextContent('It may be there: look before you apply it again.')
  await apply('lost').click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(apply('lost')).toBeEnabled()
  await apply('lost').click()
  await page.getByRole('button', { name: 'Apply again' }).click()
  applied('lost')
  // The cancelled attempt must not count: one call in all, from the confirmed one.
  await expect.poll(() => onProposalResolved.mock.calls).toHaveLength(1)
})

test('the last one leaves word although its queue is gone', async () => {
  const { applied, onNews } = show([proposalOf('only')])
  await apply('only').click()
  applied('only')
  // The answer has no detail, so the default text is used. The queue is empty after the next
  // listing and hands its news to onNews, exactly once.
  await expect.poll(() => onNews.mock.calls).toEqual([[{ kind: 'info', text: 'Proposal applied.' }]])
})
