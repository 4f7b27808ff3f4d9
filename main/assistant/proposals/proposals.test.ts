/*
 * Follows proposals from their creation to Jira or Confluence, with a test site that can hold,
 * refuse or lose requests. Two things are at stake: a description must be merged with what others
 * wrote meanwhile, and a comment or page must not be sent twice unnoticed. For the second, the
 * store marks a proposal with sentAt before it is sent, and the tests follow when that mark is
 * shown, kept or removed. Many steps depend on the state that the step before left in the store or
 * on the site.
 */
import { expect, test } from 'vitest'
import type { AgentProposal } from '../../../shared/assistant/proposals'
import { markdownToAdf } from '../../atlassian/richText/markdownToAdf'
import { mirrorTestSite } from '../../atlassian/tickets/testing'
import { createAgentProposal, listAgentProposals } from '../../store/assistant/proposals'
import { getDb } from '../../store/database'
import { getTicketFromDb, upsertTickets } from '../../store/jira/tickets'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { applyAgentProposal, dismissAgentProposal, listProposals } from './applyAgentProposal'

const paragraph = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] })
const document = (...texts: string[]) => ({ type: 'doc', version: 1, content: texts.map(paragraph) })
/**
 * By default a comment without a target, which can be stored but not applied. Tests that want it
 * to arrive pass a targetId.
 */
const propose = (input: Partial<AgentProposal>, workspaceId = getActiveWorkspaceId()) =>
  createAgentProposal(workspaceId, { kind: 'comment', contentMarkdown: 'Text', ...input })
/**
 * Reads the store directly and for the active workspace, so proposals of other workspaces don't
 * show up.
 */
const states = () => listAgentProposals(getActiveWorkspaceId()).map(({ state }) => state)

// Three versions meet here. The proposal was made on "one, two, three" and changes the first and
// the last paragraph; the colleague changes the second and the last. The merge takes "one!" from
// the proposal and "two?" from the colleague, and where both changed the same paragraph, the
// proposal wins with "three!".
test("Monday's description keeps what a colleague wrote on Tuesday", async () => {
  const { site, connection, tickets } = await mirrorTestSite([
    { description: document('one', 'two', 'three') },
  ])
  const [ticket] = tickets
  const { id } = propose({
    kind: 'ticket_update',
    targetId: ticket!.id,
    contentMarkdown: 'one!\n\ntwo\n\nthree!',
  })
  // The change is made on the site and in the mirror alike, as if a sync had run in between.
  site.issues[0]!.description = document('one', 'two?', 'three?')
  const description = { format: 'markdown', body: 'one\n\ntwo?\n\nthree?' } as const
  upsertTickets(connection.id, [{ ...ticket!, description }])

  // The stored proposal already reads as merged with the mirrored ticket, before it is applied.
  expect(listAgentProposals(getActiveWorkspaceId())[0]!.contentMarkdown).toBe('one!\n\ntwo?\n\nthree!')
  expect(await applyAgentProposal(id)).toMatchObject({
    proposal: { state: 'applied' },
    detail: 'Ticket description updated in Jira.',
  })
  expect(site.issues[0]!.description).toEqual(document('one!', 'two?', 'three!'))
})

test('a description that arrived, though no answer came back, is not there twice when it is applied again', async () => {
  const { site, connection, tickets } = await mirrorTestSite([{ description: document('old') }])
  const [ticket] = tickets
  const contentMarkdown = 'old\n\n## Steps\n* one\n* two'
  const { id } = propose({ kind: 'ticket_update', targetId: ticket!.id, contentMarkdown })
  // The site has the proposed text while the mirror still has "old": the state after an update
  // whose answer was lost.
  site.issues[0]!.description = { ...markdownToAdf(contentMarkdown) }
  // The same text as it reads after its way through Jira, with "-" for "*" and a blank line below
  // the heading. A plain comparison of strings would take it for a different text.
  const body = 'old\n\n## Steps\n\n- one\n- two'
  upsertTickets(connection.id, [{ ...ticket!, description: { format: 'markdown', body } }])
  expect(listProposals()[0]!.contentMarkdown).toBe(body)
  // Puts the mirror back to "old", so that applying starts without knowing that the text has
  // arrived.
  upsertTickets(connection.id, [ticket!])
  await applyAgentProposal(id)
  expect(getTicketFromDb(ticket!.id)!.description.body).toBe(body)
})

test('a comment is posted once, however often it is applied', async () => {
  const { site, tickets } = await mirrorTestSite([{}])
  const { id } = propose({ targetId: tickets[0]!.id })
  // Keeps the request open at the site, which gives time to try a second apply and a dismissal
  // while the first is under way.
  const held = site.hold(/^POST .*comment/)
  const applied = applyAgentProposal(id)
  await held.arrived
  await expect(applyAgentProposal(id)).rejects.toThrow('This proposal is being applied.')
  // Dismissing fails at once rather than through a promise, hence the function around the call.
  expect(() => dismissAgentProposal(id)).toThrow('This proposal is being applied.')
  held.release()
  expect((await applied).detail).toBe('Comment posted to Jira.')
  await expect(applyAgentProposal(id)).rejects.toThrow('This proposal has already been resolved.')
  // Dismissing a proposal that was applied changes nothing and returns it as it stands.
  expect(dismissAgentProposal(id).state).toBe('applied')
  expect(site.asked(/^POST .*comment/)).toHaveLength(1)
})

test('a page draft stands in Confluence', async () => {
  const { site } = await mirrorTestSite([])
  const { id } = propose({ kind: 'doc_draft' })
  expect((await applyAgentProposal(id)).detail).toMatch(`Draft page created: ${site.url}/wiki/`)
  expect(site.pages.at(-1)).toMatchObject({ title: 'Untitled draft', status: 'draft', body: '<p>Text</p>' })
})

test('a page draft that may be there is not created again unseen', async () => {
  const { site } = await mirrorTestSite([])
  const { id } = propose({ kind: 'doc_draft' })
  const lost = 'Confluence did not answer. The draft may be there: look before you apply it again.'
  // A broken connection and a 504 both leave open whether the page was created. The second round
  // also shows that a proposal in doubt can still be applied again.
  for (const reaction of ['break', 504] as const) {
    site.on('POST /wiki/api/v2/pages', reaction, 1)
    await expect(applyAgentProposal(id)).rejects.toThrow(lost)
  }
  // That Confluence refuses a later attempt doesn't say whether an earlier one arrived.
  site.on('POST /wiki/api/v2/pages', 400, 1)
  await expect(applyAgentProposal(id)).rejects.toThrow('400')
  // A refusal of the first attempt would clear the mark, as the last test shows. Here two earlier
  // attempts are still in doubt, so it stays.
  expect(listProposals()).toMatchObject([{ sentAt: expect.any(String) }])
  // The site creates the page and then breaks off its answer. That counts as created, but the
  // address is lost, so the message comes without one.
  site.on('POST /wiki/api/v2/pages', (_, answer) => ({ ...answer(), cut: 'break' }), 1)
  expect((await applyAgentProposal(id)).detail).toBe('Draft page created in Confluence.')
  // One page from four requests: two lost, one refused and one that succeeded.
  expect([site.pages.length, site.asked('POST /wiki/api/v2/pages').length]).toEqual([1, 4])
  expect(listProposals()[0]).not.toHaveProperty('sentAt')
})

test('a comment that was on its way when all ended is in doubt, one that could not be noted is never sent', async () => {
  const { site, tickets } = await mirrorTestSite([{}])
  const { id } = propose({ targetId: tickets[0]!.id })
  // Makes each update of a proposal fail in the database, whereas reading still works.
  const fillDisk = () =>
    getDb().exec(
      `CREATE TRIGGER full BEFORE UPDATE ON agent_proposals BEGIN SELECT raise(ABORT, 'full'); END`,
    )
  fillDisk()
  // The mark is written before the comment is sent. If it can't be written, nothing may go out,
  // since a crash would then leave no trace of the attempt.
  await expect(applyAgentProposal(id)).rejects.toThrow('full')
  expect(site.asked(/^POST .*comment/)).toHaveLength(0)

  getDb().exec('DROP TRIGGER full')
  const held = site.hold(/^POST .*comment/)
  const applied = applyAgentProposal(id)
  await held.arrived
  // While the request is under way the user sees no doubt, though the store already has the mark.
  expect(listProposals()[0]?.sentAt).toBeUndefined()
  // If the application ended now, its next start would find the mark.
  expect(listAgentProposals(getActiveWorkspaceId())[0]?.sentAt).toBeDefined()
  // Now the comment arrives, but the result can't be stored. The proposal stays pending and its
  // mark becomes visible, as the user has to look before applying it again.
  fillDisk()
  held.release()
  await expect(applied).rejects.toThrow('full')
  expect(listProposals()).toMatchObject([{ state: 'pending', sentAt: expect.any(String) }])
})

test('what fails stays, and what is dismissed is over', async () => {
  const { site, tickets } = await mirrorTestSite([{}])
  const { id } = propose({ targetId: tickets[0]!.id })
  // A clear refusal means that nothing was posted, so the proposal stays pending without a mark.
  site.on(/^POST .*comment/, 400, 1)
  await expect(applyAgentProposal(id)).rejects.toThrow('HTTP 400')
  await expect(applyAgentProposal(propose({}).id)).rejects.toThrow('Proposal is missing its target ticket.')
  await expect(applyAgentProposal(propose({}, 'other').id)).rejects.toThrow('Proposal not found.')
  // The refused comment and the one without a target. The third belongs to the workspace "other"
  // and isn't listed here.
  expect(states()).toEqual(['pending', 'pending'])
  expect(listProposals().some(({ sentAt }) => sentAt)).toBe(false)
  const dismissed = dismissAgentProposal(id)
  expect(dismissed.state).toBe('dismissed')
  // A second dismissal is harmless and returns the same proposal.
  expect(dismissAgentProposal(id)).toEqual(dismissed)
  expect(states().sort()).toEqual(['dismissed', 'pending'])
})
