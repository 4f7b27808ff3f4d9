/*
 * Runs the app's own request handlers against a demo site and a gateway whose model follows
 * scripts, and checks that the answers rest on the data in the store. The first test needs its
 * order: connect, choose projects, sync, and only then ask. The second takes a standup from brief
 * to notes, and the third calls the sprint report directly, with neither store nor gateway.
 */
import { expect, onTestFinished, test } from 'vitest'
import { connect } from '../../../main/assistant/semantic/testing'
import { ask } from '../../../main/shell/testing'
import { openTestStore } from '../../../main/store/testing/openTestStore'
import { saveWorkspacePreferencesToDb } from '../../../main/store/workspaces/preferences'
import { buildSprintNarrativePrompt } from '../../../renderer/insights/sprint/model/buildSprintNarrativePrompt'
import { agentRequests } from '../../../shared/assistant/assistant'
import { brainstormRequests } from '../../../shared/assistant/brainstorm'
import { proposalRequests } from '../../../shared/assistant/proposals'
import { insightRequests } from '../../../shared/insights/insights'
import { jiraRequests } from '../../../shared/jira/jira'
import { pcmChunksToWav } from '../../../shared/standups/pcmChunksToWav'
import { standupRunRequests } from '../../../shared/standups/standupRuns'
import { transcriptionRequests } from '../../../shared/standups/transcription'
import { teamRequests } from '../../../shared/teams/teams'
import { openTestGateway } from '../../gateway/openTestGateway'
import { startDemoSite } from '../startDemoSite'
import { demoAnswers } from '.'
import { narrateSprint } from './narrateSprint'

const { brainstormDraftsList, brainstormSendMessage, brainstormSessionCreate } = brainstormRequests

/**
 * The history is empty, so every question has to be answered from its own words and the store. The
 * text doubles as the id, so two messages with the same text would share one.
 */
const question = (message: string) => {
  const createdAt = new Date().toISOString()
  const userMessage = { id: message, role: 'user', content: message, createdAt }
  return { message, modelId: 'demo/steady', history: [], userMessage }
}

test("the demo's model answers from the company's own data", { timeout: 60_000 }, async () => {
  openTestStore()
  const site = await startDemoSite()
  // Registered before anything can fail, so the site is stopped even when an expectation does not
  // hold.
  onTestFinished(() => site.stop())
  const { email, apiToken } = site.account
  await ask(jiraRequests.jiraConnect, { site: site.url, email, apiToken })
  connect('openrouter', 'gateway', await openTestGateway({ scripts: demoAnswers }))
  // The projects have to be fetched before they can be selected by id, and selected before the
  // sync.
  const projects = await ask(jiraRequests.jiraRefreshProjects)
  await ask(jiraRequests.jiraSetSelectedProjects, { projectIds: projects.map(({ id }) => id) })
  await ask(jiraRequests.jiraSync, { includeConfluence: true, includeComments: true })
  const askAgent = (message: string) =>
    ask(agentRequests.agentSendMessage, { ...question(message), scope: { type: 'space' } })

  const stuck = await askAgent('What is stuck this sprint?')
  // The set counts different tools, so calling one tool four times would not be enough.
  expect(new Set(stuck.toolCallsUsed).size).toBeGreaterThan(3)
  expect(stuck.message.content).toMatch(/\| PAS-345 \| In Progress \| \d+ days \| Joris van Dael \|/)

  // One has a table, the other an image and boxes to tick.
  for (const key of ['PAS-332', 'PAS-331']) {
    const issue = site.issues.find(known => known.key === key)!
    // The blocks as they stand before the proposal is applied. Afterwards the description must
    // begin with the same blocks, so that the table, the image and the boxes are kept and the new
    // text only follows them.
    const before = issue.description!.content!
    const { message } = await askAgent(`Improve the description of ${key}`)
    expect(message.content).toContain('under Agent proposals')
    const proposals = await ask(proposalRequests.proposalsList)
    // The proposal of the round before has been applied and is no longer pending, so this finds
    // the one just made.
    const { id } = proposals.find(({ state }) => state === 'pending')!
    await ask(proposalRequests.proposalApply, { proposalId: id })
    expect(issue.description!.content!.slice(0, before.length)).toEqual(before)
    // Searching the JSON finds the heading however deep it lies in the document.
    expect(JSON.stringify(issue.description)).toContain('How we know that it works')
  }

  // A plain string has to occur in the answer as it is, so its asterisks are no pattern. The
  // regular expressions fix only the first digit of the count.
  const answers = {
    'Who knows about refunds?': '**Tickets**',
    "What's going on with PAS-332? Check commits and history too.": 'is in "In Review"',
    'Give me a quick status overview for this space.': 'PAS-335 Cabins stay blocked',
    'Who was most active this week, and on what?': /\| Ivo Petrov \| 1/,
    'Analyze team activity for last 7 days (repos: all; Jira: PAS · Passage).': /\| Ivo Petrov \| 0/,
    'Summarize the Confluence doc "Refund rules" and find related tickets.': '- Support may refund',
    'And what do the refund rules say?': '- Support may refund',
    'What to do when I am on call?': '- Say that you are on it\n- You get the next morning off',
  }
  for (const [asked, answer] of Object.entries(answers))
    expect((await askAgent(asked)).message.content).toMatch(answer)

  // A project in the scope narrows the question to that project; askAgent above leaves it out and
  // asks about the whole space.
  const tide = projects.find(({ key }) => key === 'TIDE')!
  const { message } = await ask(agentRequests.agentSendMessage, {
    ...question('Who was most active this week?'),
    scope: { type: 'space', projectId: tide.id },
  })
  expect(message.content).toContain('in the last 7 days in TIDE.')
  // She works on Passage alone.
  expect(message.content).not.toContain('Priya Raman')

  const { id: sessionId } = await ask(brainstormSessionCreate, { title: 'Boarding without paper' })
  const talk = (message: string) => ask(brainstormSendMessage, { ...question(message), sessionId })
  expect((await talk('Could the crew scan phones?')).toolCallsUsed).toContain('update_context_notes')
  // This sentence has both a verb and a noun that the brainstorm script looks for, so it moves
  // from exploring to drafting, which proposes two tickets at a time.
  await talk('Make tickets of it')
  const drafts = await ask(brainstormDraftsList, { sessionId })
  expect(drafts).toHaveLength(2)
  // The cast tells the compiler that there is a first project.
  const [{ key }] = projects as [(typeof projects)[number]]
  for (const draft of drafts) {
    // The ids of issue types are the site's own, so one is taken from there. The first serves for
    // both drafts, whatever type they propose.
    const { issueTypes } = site.projects.find(project => project.key === key)!
    const input = { draftId: draft.id, jiraProjectKey: key, issueTypeId: issueTypes[0]!.id }
    const created = await ask(brainstormRequests.brainstormCreateJiraTicketFromDraft, input)
    // The site gives out the number, so only the project's part of the key is checked.
    expect(created).toMatchObject({ status: 'created', jiraKey: expect.stringMatching(`^${key}-`) })
  }
})

test('a standup has a brief, words and notes, whatever is said', async () => {
  openTestStore()
  connect('openrouter', 'gateway', await openTestGateway({ scripts: demoAnswers }))
  // The requests for the brief and the notes name no model, so the workspace has to have one
  // selected.
  saveWorkspacePreferencesToDb('default', { selectedModelId: 'demo/steady' })
  const { id: teamId } = await ask(teamRequests.teamCreate, { name: 'Passage' })
  await ask(teamRequests.teamMembersSet, { teamId, members: [{ displayName: 'Ada' }] })
  const brief = await ask(insightRequests.teamBriefGenerate, { teamId })
  // Ada has no commits, tickets or blockers, so both lines are the ones that briefTeam falls back
  // on.
  expect(brief.members[0]?.summary).toBe('Wrote no code yesterday.\nToday: free for something new.')

  const { id: runId } = await ask(standupRunRequests.standupRunCreate, { teamId, attendance: [] })
  // These are 32,000 equal bytes with no speech in them. The words that turn up in the notes come
  // from the gateway's script.
  const sound = Buffer.from(pcmChunksToWav([new Uint8Array(32_000).fill(16)])).toString('base64')
  const { text } = await ask(transcriptionRequests.transcriptionTranscribeClip, {
    provider: 'openrouter',
    model: 'demo/listener',
    audioBase64: sound,
    mimeType: 'audio/wav',
  })
  const segment = { standupRunId: runId, kind: 'participant', displayName: 'Ada', text }
  // The notes are asked for by the run's id alone, so the words have to be saved with the run
  // first.
  await ask(transcriptionRequests.transcriptSegmentSave, segment)
  const notes = await ask(transcriptionRequests.standupNotesSynthesize, { runId })
  expect(notes?.text).toMatch(/^## Ada\nYesterday I finished the review/)
})

// The facts are written by the app's own prompt builder and read back by the demo's report, so a
// change in wording on one side shows here.
test('the report on a sprint tells what its request brings along', () => {
  const facts = buildSprintNarrativePrompt({
    sections: {
      sprint: { id: 's', name: 'Passage 36', state: 'active', goal: 'Calm' },
      metrics: { total: 5, completed: 1, addedAfterStart: 0, carryOver: 4 },
      shipped: [{ key: 'PAS-1', title: 'Login', commitShas: ['a1'], mergeRequests: [] }],
      addedAfterStart: [],
      carryOver: [],
      atRisk: [{ key: 'PAS-4', title: 'Stuck', status: 'In Review', dwellDays: 9 }],
      load: [{ name: 'Ada', ticketsCompleted: 1, ticketsTotal: 3, commits: 8 }],
    },
    diff: { lines: ['2 more completed'] },
  })
  // Another heading follows the facts, to check that the last section is still read correctly when
  // the request goes on.
  const report = narrateSprint({ model: '', messages: [{ role: 'user', content: `${facts}\n\n### More` }] })
  // The counts in the summary come from the metrics, the sections from the lists. That is why 4
  // tickets are still open while the empty lists give "Nothing slipped".
  expect(report).toContain(`## Summary
**Passage 36** has finished 1 of 5 tickets on the way to its goal: Calm. None came in after the start, and 4 are still open. **One ticket has not moved for days**, which decides how it ends.
- 2 more completed

## Shipped
- PAS-1 Login [commits a1]

## Slipped & scope creep
Nothing slipped, and nothing was added.

## At risk
- PAS-4 Stuck — In Review for 9d

## Load
- Ada: 1/3 tickets done, 8 commits`)
})
