/*
 * Runs the brainstorm requests from end to end against a test store, a test Jira site and a test
 * model gateway. Where timing matters, a test holds one outgoing request, waits until it has
 * arrived, acts in the meantime and then releases it. The gateway's scripts hand out the model's
 * replies in order, so the number of chat requests in a test has to match the replies it lists.
 * Results are read back through the same requests that the page uses, or straight from the store.
 */
import { expect, test } from 'vitest'
import { agentRequests } from '../../../shared/assistant/assistant'
import { brainstormRequests } from '../../../shared/assistant/brainstorm'
import type { ChatBody } from '../../../test/gateway/gateway'
import { openTestGateway } from '../../../test/gateway/openTestGateway'
import { mirrorTestSite } from '../../atlassian/tickets/testing'
import { finishSaving } from '../../shell/requests/saving'
import { ask } from '../../shell/testing'
import { createBrainstormDraft, type NewDraft } from '../../store/assistant/brainstormDrafts'
import { appendBrainstormMessage, listBrainstormMessages } from '../../store/assistant/brainstormMessages'
import { createBrainstormSession } from '../../store/assistant/brainstormSessions'
import { listTicketsFromDb } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { embedQuery } from '../semantic/embedQuery'
import { connect } from '../semantic/testing'

const {
  brainstormSessionCreate,
  brainstormSendMessage,
  brainstormSessionsList,
  brainstormSessionGet,
  brainstormSessionUpdate,
  brainstormSessionUpdateContext,
  brainstormSessionDelete,
  brainstormResourceAdd,
  brainstormDraftsList,
  brainstormDraftDismiss,
  brainstormCreateJiraTicketFromDraft: createTicket,
} = brainstormRequests

/**
 * Each call makes a session of its own in the given workspace, which is how a test gets a draft
 * that the active workspace must not reach.
 */
const draft = (values: Partial<NewDraft> = {}, workspaceId = 'default') =>
  createBrainstormDraft({
    sessionId: createBrainstormSession(workspaceId, { title: 'Ideas', status: 'active' }).id,
    title: 'Board by phone',
    descriptionMarkdown: '',
    labels: [],
    ...values,
  })

/**
 * The history is left empty, so whatever the model learns of earlier turns here has to come from
 * the system prompt. A test that asks twice passes two message ids.
 */
const goOn = (sessionId: string, id = 'u') => {
  const userMessage = { id, role: 'user', content: 'Go on', createdAt: new Date().toISOString() }
  const input = { sessionId, message: 'Go on', modelId: 'demo/steady', history: [], userMessage }
  return ask(brainstormSendMessage, input)
}

test('a session keeps what it gathers, and stands first after each addition', async () => {
  openTestStore()
  const first = await ask(brainstormSessionCreate, { title: ' Quieter boarding ' })
  // The spaces around the title are trimmed before it becomes the heading of the first notes.
  expect(first.contextMarkdown).toMatch(/^# Quieter boarding\n\nCreated .+Z\. No notes yet\.$/)
  await ask(brainstormSessionCreate, { title: 'Other', modelId: 'demo/steady' })
  const added = { sessionId: first.id, resourceType: 'ticket', resourceId: 'c:ticket:1' }
  const { id } = await ask(brainstormResourceAdd, { ...added, label: 'PAY-1' })
  // The same resource added again keeps its id and takes the new label, so the session holds one
  // resource in the end, not two.
  expect(await ask(brainstormResourceAdd, { ...added, label: 'PAY-1 Renamed' })).toMatchObject({ id })
  const message = { id: 'm', role: 'user', content: 'Hello', createdAt: '2099-01-01T00:00:00.000Z' } as const
  appendBrainstormMessage(first.id, message)
  expect(listBrainstormMessages(first.id)).toEqual([message])
  // "Other" was created later, but the additions to the first session have moved that one back to
  // the top.
  expect((await ask(brainstormSessionsList)).map(({ title }) => title)).toEqual(['Quieter boarding', 'Other'])

  await ask(brainstormSessionUpdate, { id: first.id, patch: { status: 'archived' } })
  await ask(brainstormSessionUpdateContext, { id: first.id, contextMarkdown: 'Notes' })
  expect(await ask(brainstormSessionGet, { id: first.id })).toMatchObject({
    session: { title: 'Quieter boarding', status: 'archived', contextMarkdown: 'Notes' },
    resources: [{ label: 'PAY-1 Renamed' }],
  })
  await ask(brainstormSessionDelete, { id: first.id })
  const gone = 'Brainstorm session not found.'
  // Both reading and writing must fail after the deletion: a late write to the notes may not bring
  // the session back.
  await expect(ask(brainstormSessionGet, { id: first.id })).rejects.toThrow(gone)
  await expect(ask(brainstormSessionUpdateContext, { id: first.id, contextMarkdown: '' })).rejects.toThrow(
    gone,
  )
})

test('a draft becomes one ticket, however often it is asked for', async () => {
  const { site, connection } = await mirrorTestSite([])
  const { id } = draft({ labels: ['on board', 'sea'] })
  const input = {
    draftId: id,
    jiraProjectKey: site.projects[0]!.key,
    issueTypeId: site.projects[0]!.issueTypes[0]!.id,
  }
  // Two refusals come before anything is sent: for an id without a draft, and for a draft whose
  // session belongs to another workspace.
  await expect(ask(createTicket, { ...input, draftId: 'none' })).rejects.toThrow('Draft not found.')
  const elsewhere = draft({}, 'another-client')
  await expect(ask(createTicket, { ...input, draftId: elsewhere.id })).rejects.toThrow('session not found')
  // While the site holds the first creation, the second call finds it under way and waits for the
  // same promise instead of sending its own.
  const held = site.hold('POST /rest/api/3/issue')
  const both = Promise.all([ask(createTicket, input), ask(createTicket, input)])
  await held.arrived
  await expect(ask(brainstormDraftDismiss, { id })).rejects.toThrow('This draft is being created in Jira.')
  // Called before the release, so it meets a creation that is still under way. The ticket is read
  // right after it and before the two calls are awaited, which shows that finishSaving itself
  // waits for the ticket to be stored.
  const closing = finishSaving()
  held.release()
  await closing
  const [ticket] = listTicketsFromDb(connection.id)
  // Jira labels can't contain spaces, so "on board" arrives as "on-board".
  expect(ticket).toMatchObject({ title: 'Board by phone', labels: ['on-board', 'sea'] })
  const created = { status: 'created', jiraKey: ticket!.key, jiraTicketId: ticket!.id }
  expect(await both).toMatchObject([created, created])
  // By now no creation is under way, and the answer comes from the draft's own status. The site
  // has still seen one creation for three successful calls.
  expect(await ask(createTicket, input)).toMatchObject(created)
  expect(site.asked('POST /rest/api/3/issue')).toHaveLength(1)
})

test('a draft whose ticket may exist says so, until one is surely there', async () => {
  const { site } = await mirrorTestSite([])
  const { id, sessionId } = draft()
  const [project] = site.projects
  const input = { draftId: id, jiraProjectKey: project!.key, issueTypeId: project!.issueTypes[0]!.id }
  // The creation breaks off without an answer, and the 403 keeps the app from looking for the
  // ticket. So it can't tell whether there is one, and the draft has to keep the time of sending.
  site.on('POST /rest/api/3/issue', 'break', 1)
  const mayLook = site.on(/myself/, 403)
  await expect(ask(createTicket, input)).rejects.toThrow('The ticket may be there')
  expect(await ask(brainstormDraftsList, { sessionId })).toMatchObject([{ sentAt: expect.any(String) }])
  // Lifts the 403. The same request then succeeds, and the draft loses its sentAt.
  mayLook()
  expect(await ask(createTicket, input)).not.toHaveProperty('sentAt')
})

test('a draft of an earlier version that is too long leaves its session legible', async () => {
  openTestStore()
  // Written straight to the store, past the tool that refuses titles of more than 255 characters.
  // Listing must still return such a draft instead of failing on it.
  const { sessionId } = draft({ title: 'x'.repeat(300), descriptionMarkdown: 'y'.repeat(30_000) })
  expect(await ask(brainstormDraftsList, { sessionId })).toHaveLength(1)
})

test('what a person writes into the notes stays, also while the assistant rewrites them', async () => {
  openTestStore()
  const gateway = await openTestGateway()
  connect('openrouter', 'gateway', gateway)
  const { id: sessionId } = await ask(brainstormSessionCreate, { title: 'Boarding' })
  const write = (contextMarkdown: string) =>
    ask(brainstormSessionUpdateContext, { id: sessionId, contextMarkdown })
  await write('# Open\n\nWho pays?')
  const rewrite = (markdown: string) => ({
    toolCalls: [{ name: 'update_context_notes', arguments: { markdown } }],
  })
  // The model knows only "Who pays?" and replaces it with "When?", then adds "Where?". The
  // person's "Not before May!" arrives before the first rewrite is applied. Each rewrite must
  // count as a change to what the model last knew, so the person's line survives both, between
  // "When?" and "Where?".
  const said = [rewrite('# Open\n\nWhen?'), rewrite('# Open\n\nWhen?\n\nWhere?'), 'Noted.']
  gateway.scripts = [() => said.shift()]
  const held = gateway.hold('POST /chat/completions')
  const answered = goOn(sessionId)
  await held.arrived
  await write('# Open\n\nWho pays?\n\nNot before May!')
  held.release()
  await answered
  const { session } = await ask(brainstormSessionGet, { id: sessionId })
  expect(session.contextMarkdown).toBe('# Open\n\nWhen?\n\nNot before May!\n\nWhere?')
})

test('a deleted session takes the answer along that it waits for', async () => {
  openTestStore()
  const gateway = await openTestGateway()
  connect('openrouter', 'gateway', gateway)
  const { id: sessionId } = await ask(brainstormSessionCreate, { title: 'Boarding' })
  const held = gateway.hold('POST /chat/completions')
  // The expectation is attached before the session is deleted, so that the rejection finds a
  // handler whenever it comes.
  const answered = expect(goOn(sessionId)).rejects.toThrow('Turn cancelled.')
  await held.arrived
  await ask(brainstormSessionDelete, { id: sessionId })
  held.release()
  await answered
})

test('an answer that was stopped leaves no draft behind', async () => {
  await mirrorTestSite([])
  const gateway = await openTestGateway()
  connect('openrouter', 'gateway', gateway)
  const { id: sessionId } = await ask(brainstormSessionCreate, { title: 'Boarding' })
  const input = { title: 'Board by phone', descriptionMarkdown: 'Why and how' }
  gateway.scripts = [() => ({ toolCalls: [{ name: 'propose_ticket_draft', arguments: input }] })]
  // Proposing a draft looks for similar tickets, which needs an embedding. Holding that request
  // stops the turn inside the tool, before the draft is saved.
  const held = gateway.hold('POST /embeddings')
  const answered = expect(goOn(sessionId)).rejects.toThrow('Turn cancelled.')
  await held.arrived
  await ask(agentRequests.agentCancelTurn, { turnKey: `brainstorm:${sessionId}` })
  held.release()
  await answered
  // The gateway answers in turn: when it answers this, the turn's own look for similar tickets is over.
  await embedQuery('Anything')
  expect(await ask(brainstormDraftsList, { sessionId })).toEqual([])
})

test('a talk turns into notes and drafts, which the next question begins with', async () => {
  const { connection } = await mirrorTestSite([{ summary: 'Slow boarding', description: null }])
  const gateway = await openTestGateway()
  connect('openrouter', 'gateway', gateway)
  const { id: sessionId } = await ask(brainstormSessionCreate, { title: 'Boarding' })
  const [ticket] = listTicketsFromDb(connection.id)
  const resource = { sessionId, resourceType: 'ticket', resourceId: ticket!.id, label: 'The ticket' }
  await ask(brainstormResourceAdd, resource)
  // The label 5 is no string and gets dropped, while the priority isn't taken over and leads to a
  // note in the tool's result.
  const propose = (title: string) => ({
    name: 'propose_ticket_draft',
    arguments: { title, descriptionMarkdown: 'Why and how', labels: ['on board', 5], priorityName: 'High' },
  })
  const notes = { name: 'update_context_notes', arguments: { markdown: '# Decided\nBoard by phone' } }
  // The first reply calls three tools at once, and its last title is one character over the limit.
  // "Drafted." ends the first turn, and "Yes." answers the second.
  const said = [
    { toolCalls: [notes, propose('Board by phone'), propose('x'.repeat(256))] },
    'Drafted.',
    'Yes.',
  ]
  gateway.scripts = [() => said.shift()]
  expect((await goOn(sessionId, '1')).message.content).toBe('Drafted.')
  await goOn(sessionId, '2')
  const chats = gateway.asked('POST /chat/completions').map(({ body }) => body as unknown as ChatBody)
  // The second chat request carries the tools' results. Its last two messages belong to the two
  // proposals, one saved and one refused, so a bad call doesn't spoil its neighbour.
  const told = chats[1]!.messages.slice(-2).map(({ content }) => JSON.parse(String(content)))
  expect(told).toEqual([
    expect.objectContaining({ saved: true, priorityNote: expect.stringContaining('default priority') }),
    { error: 'title is too long (max 255 chars).' },
  ])
  expect(await ask(brainstormDraftsList, { sessionId })).toMatchObject([
    { title: 'Board by phone', labels: ['on-board'], similarTickets: [{ key: ticket!.key }] },
  ])
  // The third chat request opens the second turn, and its system prompt must already hold the
  // ticket's snapshot and end with the new notes.
  expect(chats[2]!.messages[0]!.content).toMatch(
    /- \[ticket\] The ticket\n {2}.+: Slow boarding \[.+\]\n\n## Working context so far\n\n# Decided\nBoard by phone$/,
  )
  // Two questions and two answers: the tool calls between them are not kept as messages.
  expect(listBrainstormMessages(sessionId)).toHaveLength(4)
})
