import type { AgentScope } from '../../../../shared/assistant/assistant'
import type { Project, Sprint } from '../../../../shared/jira/jiraProjects'
import type { UserPreferences } from '../../../../shared/workspaces/preferences'
import { pickActiveSprint } from '../../../model/activeSprint'

type ScopeType = UserPreferences['agentScopeType']

/** A scope that another screen has set. It holds instead of the chosen one until its chip is removed. */
export interface ScopeOverride {
  scope: AgentScope
  label: string
  focusTicketKey?: string
}

/** The kind of scope that the user has chosen, with the project and the sprint that it means at present. */
export interface ChosenScope {
  type: ScopeType
  project?: Project
  sprint?: Sprint
}

const NAMES: Record<ScopeType, string> = { space: 'Space', sprint: 'Sprint', backlog: 'Backlog' }

export function listAgentScopeOptions() {
  return Object.entries(NAMES).map(([value, label]) => ({ value, label }))
}

/** The chosen sprint, else the one that is running, else the first. */
export function chooseSprint(sprints: Sprint[], sprintId?: string): Sprint | undefined {
  return sprints.find(({ id }) => id === sprintId) ?? pickActiveSprint(sprints) ?? sprints[0]
}

export function buildAgentScope({ type, project, sprint }: ChosenScope): AgentScope {
  return { type, projectId: project?.id, ...(type === 'sprint' && { sprintId: sprint?.id }) }
}

export function buildScopeLabel({ type, project, sprint }: ChosenScope, override?: ScopeOverride): string {
  if (override) return override.label
  const detail = type === 'sprint' ? sprint?.name : project?.key
  return detail ? `${NAMES[type]} · ${detail}` : NAMES[type]
}

/** The name of a sprint without a note in brackets, for which the closed control has no room. */
export function shortSprintLabel(label: string): string {
  return label.split(' (')[0]!
}
