import type { AgentScope } from '../../../../shared/assistant/assistant'
import type { Project, Sprint } from '../../../../shared/jira/jiraProjects'
import type { UserPreferences } from '../../../../shared/workspaces/preferences'
import { pickActiveSprint } from '../../../model/activeSprint'

type ScopeType = UserPreferences['agentScopeType']

/** What a question is about for as long as its chip stands there. */
export interface ScopeOverride {
  scope: AgentScope
  label: string
  focusTicketKey?: string
}

/** The scope that the user has chosen, and what it comes down to. */
export interface ChosenScope {
  type: ScopeType
  project?: Project
  sprint?: Sprint
}

const NAMES: Record<ScopeType, string> = { space: 'Space', sprint: 'Sprint', backlog: 'Backlog' }

export function listAgentScopeOptions() {
  return Object.entries(NAMES).map(([value, label]) => ({ value, label }))
}

/** Until one is chosen it is the sprint that runs. */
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

/** A sprint's option says its state as well, for which there is no room once it is chosen. */
export function shortSprintLabel(label: string): string {
  return label.split(' (')[0]!
}
