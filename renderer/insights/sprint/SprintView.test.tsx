/*
 * Draws the sprint view in a browser and follows an AI report from the click to its text, its
 * notices, its picture and its draft page. Each test gives the bridge its own answers. Where
 * people look elsewhere meanwhile, the answer is held back, the view is redrawn with another
 * sprint or taken away, and only then is the answer released. The stylesheet is loaded because the
 * last test measures the layout.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { AgentChatResult, AgentSendMessageInput } from '../../../shared/assistant/assistant'
import type { Model } from '../../../shared/assistant/openrouter'
import type { SprintNarrative } from '../../../shared/insights/insights'
import { installClickGuard } from '../../foundation/layers/installClickGuard'
import { draw, host } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { openWorkspaces } from '../../foundation/testing/openWorkspaces'
import { sampleSprints } from '../../gallery/sampleWork'
import { sampleTicket } from '../../model/testing/sampleTicket'
import { answerWith } from '../testing/answerWith'
import { SprintView, type SprintViewProps } from './SprintView'

// Reports are kept in localStorage by sprint id, so one left over would show up in the next test.
// Size and style are set anew because the last test changes both.
beforeEach(async () => {
  await page.viewport(1100, 800)
  host.style.cssText = 'display: flex; height: 100%'
  localStorage.clear()
})

/**
 * The second sample sprint is the one shown by default; the first is there to switch to.
 */
const [former, current] = sampleSprints
const personOf = (displayName: string) => ({ id: displayName, displayName })
/**
 * Two tickets with two assignees, so that one person can be left out of a report while the other
 * remains.
 */
const inputs: SprintViewProps = {
  sprints: sampleSprints,
  selectedSprint: current,
  tickets: ['Ada', 'Bo'].map(name =>
    sampleTicket({ key: name, title: `Work of ${name}`, assignee: personOf(name) }),
  ),
  TicketRow: ({ ticket, onSelect }) => (
    <button type="button" onClick={onSelect}>
      {ticket.key}
    </button>
  ),
  openRouterConnected: true,
  themeId: 'void',
  onSelectSprint: () => {},
  onSelectTicket: () => {},
}
const show = (change: Partial<SprintViewProps> = {}) => draw(<SprintView {...inputs} {...change} />)

/**
 * Far too much for one message on purpose: the titles of the 2,000 carried-over tickets alone make
 * 2,000 × 39 = 78,000 characters.
 */
const narrative = {
  sections: {
    sprint: { name: 'PAY Sprint 42' },
    metrics: { total: 2, completed: 0, addedAfterStart: 0, carryOver: 2 },
    shipped: [],
    addedAfterStart: [],
    carryOver: Array.from({ length: 2000 }, (_, index) => ({
      key: `T-${index}`,
      title: 'A ticket that waits for the next sprint',
      status: 'To Do',
    })),
    atRisk: [],
    load: [],
  },
  diff: { lines: [] },
} as unknown as SprintNarrative

const answered = (content: string) => ({ message: { content } }) as AgentChatResult

/**
 * Expects the Contributions tab to be open. The exact match keeps the first click from also
 * finding "Generate report", the button that the second click needs.
 */
async function generate() {
  await page.getByRole('button', { name: 'Generate', exact: true }).click()
  await page.getByRole('button', { name: 'Generate report' }).click()
}

test('the report is written from all of the sprint that a model is given, about those who were chosen', async () => {
  const sendAgentMessage = vi.fn(async (_: AgentSendMessageInput) => answered('## All is well'))
  answerWith({
    listOpenRouterModels: async () => [{ id: 'first', displayName: 'First', supportsTools: true }],
    getSprintNarrative: async () => narrative,
    sendAgentMessage,
  })
  show()
  await page.getByRole('tab', { name: 'Contributions' }).click()
  await page.getByRole('button', { name: 'Generate', exact: true }).click()
  // Everybody is included at first, so this click takes Bo out.
  await page.getByRole('checkbox', { name: 'Bo' }).click()
  await page.getByRole('button', { name: 'Generate report' }).click()
  await expect.element(page.getByRole('heading', { name: 'All is well' })).toBeInTheDocument()

  // The long message is split off, since it is checked by its length and by parts, the other
  // fields by value.
  const { message, ...sent } = sendAgentMessage.mock.calls[0]![0]
  expect(sent).toMatchObject({
    modelId: 'first',
    ephemeral: true,
    history: [],
    scope: { type: 'sprint', projectId: current!.projectId, sprintId: current!.id },
  })
  // Exactly the limit, so the text was cut. The next two checks make sure that the cut spared the
  // contribution detail and the note on who was excluded.
  expect(message).toHaveLength(60_000)
  expect(message).toContain('\n\n### Additional contribution detail (fold into ## Load where useful)\n\n')
  expect(message).toContain('excluded from this generated report: Bo.')
})

test("a client's sprint is told to the assistant of its own workspace, whichever is opened meanwhile", async () => {
  // While the list of models is held back, the report can't be sent, which leaves time to open
  // another workspace.
  const models = heldAnswer<Model[]>()
  const tell = vi.fn(async (_workspaceId: string) => answered('## All is well'))
  const workspaces = openWorkspaces(workspaceOf => ({
    listOpenRouterModels: () => models.answer,
    getSprintNarrative: async () => narrative,
    // Asks for the workspace at the moment of sending, so the spy records where the message really
    // went.
    sendAgentMessage: () => tell(workspaceOf()),
  }))
  answerWith(workspaces.bridge)
  show()
  await page.getByRole('tab', { name: 'Contributions' }).click()
  await generate()
  workspaces.show('other client')
  models.give([{ id: 'first', displayName: 'First', supportsTools: true }])
  // The other client's workspace is open by now, yet the message must reach the one in which the
  // report was begun.
  await expect.poll(() => tell.mock.calls).toEqual([['client']])
})

test('a report belongs to its sprint, and goes on while people look at something else', async () => {
  // Held back through several redraws, so that the report is still being written during each of
  // them.
  const late = heldAnswer<AgentChatResult>()
  answerWith({ getSprintNarrative: async () => narrative, sendAgentMessage: () => late.answer })
  show({ selectedModelId: 'chosen' })
  await page.getByRole('tab', { name: 'Contributions' }).click()
  await generate()
  await expect.element(page.getByRole('button', { name: 'Generating' })).toBeDisabled()
  // Work is tracked per sprint: the other sprint's button is free while the first report is being
  // written.
  show({ selectedModelId: 'chosen', selectedSprint: former })
  await expect.element(page.getByRole('button', { name: 'Generate', exact: true })).toBeEnabled()
  // Takes the whole view away. The tab is state of the view and starts at the tickets again, hence
  // the new click on Contributions.
  draw(null)
  show({ selectedModelId: 'chosen' })
  await page.getByRole('tab', { name: 'Contributions' }).click()
  await expect.element(page.getByRole('button', { name: 'Generating' })).toBeDisabled()

  show({ selectedModelId: 'chosen', selectedSprint: former })
  late.give(answered('## Late news'))
  // Without this wait the next check could pass merely because the answer had not arrived yet.
  await late.answer
  expect(host.textContent).not.toContain('Late news')
  // The answer came while the former sprint was shown, so the report must have been stored for its
  // own sprint.
  show({ selectedModelId: 'chosen' })
  await expect.element(page.getByRole('heading', { name: 'Late news' })).toBeInTheDocument()
})

test('a report that failed while people looked at something else says why when they come back', async () => {
  const late = heldAnswer<AgentChatResult>()
  answerWith({ getSprintNarrative: async () => narrative, sendAgentMessage: () => late.answer })
  // Comes back as a person would: a newly drawn view opens on the tickets.
  const contributions = async () => {
    show({ selectedModelId: 'chosen' })
    await page.getByRole('tab', { name: 'Contributions' }).click()
  }
  await contributions()
  await generate()
  draw(null)
  late.fail(new Error('The model is away.'))
  // Waits until the failure has happened while no view is drawn. The catch keeps the expected
  // rejection from ending the test.
  await late.answer.catch(() => {})
  await contributions()
  await expect.element(page.getByText('The model is away.')).toBeVisible()
  draw(null)
  await contributions()
  // The reason has been seen once by now, so a further return no longer shows it.
  expect(page.getByText('The model is away.').query()).toBeNull()
})

test('of a report and what was made of it, the newest notice stands there', async () => {
  const second = heldAnswer<{ filePath: string }>()
  // The first export answers at once, the second stays open, which makes the time in between
  // visible.
  const exportSprintSummaryGraphic = vi
    .fn(() => second.answer)
    .mockResolvedValueOnce({ filePath: '/downloads/tall.png' })
  const sendAgentMessage = vi.fn(async (): Promise<AgentChatResult> => answered('## All is well'))
  answerWith({
    getSprintNarrative: async () => narrative,
    sendAgentMessage,
    exportSprintSummaryGraphic,
  })
  show({ selectedModelId: 'chosen' })
  await page.getByRole('tab', { name: 'Contributions' }).click()
  // One entry per status element, so comparing the whole list also proves that no older notice
  // stands beside the newest.
  const notices = () => [...host.querySelectorAll('.ai-report [role=status]')].map(each => each.textContent)
  await generate()
  await expect.poll(notices).toEqual(['AI summary generated.'])
  await page.getByRole('button', { name: 'Graphic' }).click()
  await page.getByRole('button', { name: 'Export PNG' }).click()
  await expect.poll(notices).toEqual(['Graphic saved to /downloads/tall.png'])
  await page.getByRole('button', { name: 'Graphic' }).click()
  await page.getByRole('button', { name: 'Export PNG' }).click()
  // The path of the first picture has to go as soon as the second export starts. The status
  // element stays, with no text.
  await expect.poll(notices).toEqual([''])
  second.give({ filePath: '/downloads/again.png' })
  await expect.poll(notices).toEqual(['Graphic saved to /downloads/again.png'])
  // From here on answers arrive cut short, and the warning about that replaces the notice of the
  // export.
  sendAgentMessage.mockResolvedValue({ ...answered('## All is'), truncated: true })
  await generate()
  await expect.poll(notices).toEqual([expect.stringContaining('may be cut off')])
})

test('a refused report, draft or picture says why, and the report stays', async () => {
  // Installing returns the function that removes the guard again, which runs when this test is
  // over.
  onTestFinished(installClickGuard())
  // A report from earlier, stored under the shown sprint's id, so that there is something to lose
  // when the new one is refused.
  localStorage.setItem(`quartzmill:sprint-ai-report:${current!.id}`, '## Kept')
  const refuse = (reason: string) => async () => {
    throw new Error(reason)
  }
  const createDocDraftProposal = vi.fn(refuse('Too long for a page.'))
  answerWith({
    getSprintNarrative: refuse('Sprint not found.'),
    createDocDraftProposal,
    // Puts the layout into the path, so that the notice tells whether the choice of "Wide"
    // arrived.
    exportSprintSummaryGraphic: async ({ layout }) => ({ filePath: `/downloads/${layout}.png` }),
  })
  show({ selectedModelId: 'chosen' })
  await page.getByRole('tab', { name: 'Contributions' }).click()
  await generate()
  await expect.element(page.getByText('Sprint not found.')).toBeInTheDocument()
  // A double click on purpose: the check of the calls below allows a single draft.
  await page.getByRole('button', { name: 'Confluence' }).dblClick()
  await expect.element(page.getByText('Too long for a page.')).toBeInTheDocument()
  const draft = { title: `Sprint narrative — ${current!.name}`, bodyMarkdown: '## Kept' }
  expect(createDocDraftProposal.mock.calls).toEqual([[draft]])
  await page.getByRole('button', { name: 'Graphic' }).click()
  await page.getByRole('radio', { name: 'Wide' }).click()
  await page.getByRole('button', { name: 'Export PNG' }).click()
  await expect.element(page.getByText('Graphic saved to /downloads/wide.png')).toBeInTheDocument()
  await expect.element(page.getByRole('heading', { name: 'Kept' })).toBeInTheDocument()
})

test('beside the assistant and on a zoomed page no words lie behind the tabs', async () => {
  // Little room, and with onAskAgent one more button in the bar, so the line about the sprint is
  // squeezed.
  await page.viewport(600, 460)
  host.style.flexDirection = 'column'
  show({ onAskAgent: () => {} })
  const meta = host.querySelector('.sprint-view__meta')!
  // A scroll width above the client width would mean that words run out of their box.
  expect(meta.scrollWidth).toBeLessThanOrEqual(meta.clientWidth)
})
