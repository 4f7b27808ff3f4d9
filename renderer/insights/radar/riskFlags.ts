/*
 * Gives the radar's views the label of a flag, the decision whether it belongs to the shown Jira
 * space, and the question that asks the assistant about it.
 */
import type { RiskFlag, RiskFlagKind } from '../../../shared/insights/radar'
import type { AssistantQuestion } from '../../model/AssistantQuestion'

/**
 * The Record type makes a kind without a label a type error.
 */
export const kindLabels: Record<RiskFlagKind, string> = {
  stuck_ticket: 'Stuck',
  done_no_code: 'Done, no code',
  code_no_movement: 'Code, no movement',
  sprint_behind: 'Sprint behind',
  churn_anomaly: 'Churn spike',
}

/** A file belongs to no Jira space, so its churn is never in scope. */
export function isFlagInScope(
  { kind, targetId }: Pick<RiskFlag, 'kind' | 'targetId'>,
  ticketIds: ReadonlySet<string>,
  sprintIds: ReadonlySet<string>,
): boolean {
  if (!targetId || kind === 'churn_anomaly') return false
  // Each kind looks in one set only: a stuck_ticket flag with target S1 is out of scope even if S1
  // is among the sprints.
  return (kind === 'sprint_behind' ? sprintIds : ticketIds).has(targetId)
}

export function buildExplainPrompt({
  title,
  evidence,
}: Pick<RiskFlag, 'title' | 'evidence'>): AssistantQuestion {
  // The prompt adds the evidence and tool names, which the shown text leaves out.
  const prompt = [
    `The risk radar flagged: ${title}.`,
    `Evidence: ${JSON.stringify(evidence)}.`,
    'Find out why this happened: use get_ticket_truth, get_ticket_history, the commit and merge request tools, and query_ticket_flow. Then explain the likely cause and suggest one concrete next step. Cite ticket keys, commit SHAs and merge requests.',
  ].join('\n')
  const shown = `The risk radar flagged: ${title}. Find out why this happened, explain the likely cause and suggest one concrete next step.`
  return { prompt, shown }
}
