import { useEffect, useMemo } from 'react'
import { type AgentChatResult, LONGEST_MACHINE_PROMPT } from '../../../shared/assistant/assistant'
import { promptModelId, suggestModel } from '../../../shared/assistant/openrouter'
import type { SprintNarrative } from '../../../shared/insights/insights'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import { cutText } from '../../../shared/text/cutText'
import { failureText, isStop } from '../../foundation/failureText'
import { useDraft } from '../../foundation/useDraft'
import { loadSprintAiReport, saveSprintAiReport } from '../../model/sprintAiReport'
import { buildSprintNarrativePrompt } from './model/buildSprintNarrativePrompt'
import { buildCompactSprintAiReport, buildSprintAiPrompt } from './model/compactReport'
import type { SprintContributionReport } from './model/contributionReport'

export interface SprintAiReport {
  /** Markdown, as the assistant wrote it. */
  summary?: string
  state: 'idle' | 'generating' | 'error'
  message?: string
}

interface SprintAiReportInputs {
  sprint?: Sprint
  openRouterConnected: boolean
  selectedModelId?: string
}

const nothing = () => undefined
/** Told when another question stopped the report: the assistant answers one at a time for each workspace. */
const OVERTAKEN =
  'A question to the assistant came in between. Generate the report again once it is answered.'

const CUT_OFF = "The report hit the model's output limit and may be cut off."

/** The newest report on the shown sprint, and the function that has the assistant write the next one. */
export function useSprintAiReport({ sprint, openRouterConnected, selectedModelId }: SprintAiReportInputs) {
  const sprintId = sprint?.id ?? ''
  // A report takes a while, and people look at something else meanwhile. So it is kept outside the view.
  const [current, change] = useDraft<SprintAiReport>(`sprint report ${sprintId}`, nothing)
  const stored = useMemo(() => loadSprintAiReport(sprintId), [sprintId])
  const report = current ?? { summary: stored, state: 'idle' }

  // Leaving a sprint forgets its messages. A report that is still being written goes on, and its news waits here.
  useEffect(() => () => change(held => (held?.state === 'generating' ? held : undefined)), [change])

  async function generateSprintAiSummary(contributions: SprintContributionReport): Promise<void> {
    const { summary: former } = report
    const settle = (next: SprintAiReport) => change(() => ({ summary: former, ...next }))
    if (!sprint) return settle({ state: 'error', message: 'Select a sprint before generating a summary.' })
    if (!openRouterConnected)
      return settle({ state: 'error', message: 'Connect OpenRouter to generate an AI executive summary.' })
    settle({ state: 'generating' })
    try {
      const { message, truncated } = await askForReport(sprint, selectedModelId, contributions)
      const { content: summary } = message
      saveSprintAiReport(sprintId, summary)
      settle({ summary, state: 'idle', message: truncated ? CUT_OFF : 'AI summary generated.' })
    } catch (error) {
      const message = failureText(error, 'Unable to generate sprint summary.')
      settle({ state: 'error', message: isStop(message) ? OVERTAKEN : message })
    }
  }

  return { report, generateSprintAiSummary }
}

async function askForReport(
  { id: sprintId, projectId }: Sprint,
  selectedModelId: string | undefined,
  contributions: SprintContributionReport,
): Promise<AgentChatResult> {
  // All requests go to the workspace that is shown now, so that its data never goes out under another one's key.
  const quartzMill = window.quartzMill.inWorkspace()
  const modelId = selectedModelId
    ? promptModelId(selectedModelId)
    : suggestModel(await quartzMill.listOpenRouterModels())?.id
  if (!modelId) throw new Error('Select an OpenRouter model before generating a summary.')
  const narrative = await quartzMill.getSprintNarrative(sprintId)
  return quartzMill.sendAgentMessage({
    message: writeReportRequest(narrative, contributions),
    modelId,
    scope: { type: 'sprint', projectId, sprintId },
    history: [],
    userMessage: {
      id: crypto.randomUUID(),
      role: 'user',
      content: 'Generate sprint narrative report.',
      createdAt: new Date().toISOString(),
    },
    ephemeral: true,
  })
}

/** The data of a sprint with hundreds of tickets is cut to what a prompt may hold. */
function writeReportRequest(narrative: SprintNarrative, contributions: SprintContributionReport): string {
  const detail = [
    '\n',
    '### Additional contribution detail (fold into ## Load where useful)',
    '',
    buildSprintAiPrompt(buildCompactSprintAiReport(contributions)),
  ].join('\n')
  return cutText(buildSprintNarrativePrompt(narrative), LONGEST_MACHINE_PROMPT - detail.length) + detail
}
