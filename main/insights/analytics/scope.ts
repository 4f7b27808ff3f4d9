import { DAY_MS } from '../../../shared/dayMs'
import type { AnalyticsQueryInput, AnalyticsTimeScope } from '../../../shared/insights/analytics'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listSelectedGitLabProjectsFromDb } from '../../store/gitlab/gitlabProjects'
import { listSelectedProjectsFromDb } from '../../store/jira/jiraProjects'
import { getSprintFromDb } from '../../store/jira/sprints'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'

const HOUR_MS = 3_600_000

const HOURS_BY_SCOPE: Record<AnalyticsTimeScope, number> = {
  '24h': 24,
  '72h': 72,
  '7d': 168,
  '14d': 336,
  '30d': 720,
  '60d': 1440,
  '90d': 2160,
}

export interface AnalyticsWindow {
  /** Both ends belong to the window. */
  since: string
  until: string
  /** How many days of the window are over: at least 1, and a fraction may remain. */
  daysInRange: number
}

export interface AnalyticsScope extends AnalyticsWindow {
  quartzmillWorkspaceId: string
  /** Empty when the workspace has no such connection: every figure of that side is then zero. */
  jiraConnectionId: string
  gitlabConnectionId: string
  jiraProjectIds: string[]
  gitlabProjectIds: string[]
}

/** Nothing when the workspace has neither Jira nor GitLab. */
export function resolveScope(input: AnalyticsQueryInput, now: Date): AnalyticsScope | undefined {
  const jiraConnectionId = findConnectionForActiveWorkspace('jira')?.id ?? ''
  const gitlabConnectionId = findConnectionForActiveWorkspace('gitlab')?.id ?? ''
  if (!jiraConnectionId && !gitlabConnectionId) return undefined
  return {
    ...resolveRequestedWindow(input, now),
    quartzmillWorkspaceId: getActiveWorkspaceId(),
    jiraConnectionId,
    gitlabConnectionId,
    jiraProjectIds: selectedProjectIds(
      jiraConnectionId ? listSelectedProjectsFromDb(jiraConnectionId) : [],
      input.jiraProjectIds,
      input.jiraProjectId,
    ),
    gitlabProjectIds: selectedProjectIds(
      gitlabConnectionId ? listSelectedGitLabProjectsFromDb(gitlabConnectionId) : [],
      input.gitlabProjectIds,
      input.gitlabProjectId,
    ),
  }
}

/** The sprint's dates if they make a window, else the custom dates if those do, else the time scope. */
export function resolveRequestedWindow(input: AnalyticsQueryInput, now: Date): AnalyticsWindow {
  const sprint = input.sprintId ? getSprintFromDb(input.sprintId) : undefined
  const window =
    windowFromBounds({ since: sprint?.startsAt, until: sprint?.endsAt ?? now.toISOString() }, now) ??
    windowFromBounds({ since: input.customSince, until: input.customUntil }, now)
  if (window) return window
  const hours = HOURS_BY_SCOPE[input.timeScope]
  return {
    since: new Date(now.getTime() - hours * HOUR_MS).toISOString(),
    until: now.toISOString(),
    daysInRange: hours / 24,
  }
}

/** Nothing when a bound is missing or the end isn't after the beginning. */
function windowFromBounds(
  { since = '', until = '' }: { since?: string; until?: string },
  now: Date,
): AnalyticsWindow | undefined {
  const start = Date.parse(since)
  const end = Date.parse(until)
  if (!(end > start)) return undefined
  const window = { since: new Date(start).toISOString(), until: new Date(end).toISOString() }
  return { ...window, daysInRange: Math.max(1, (countedUntil(window, now).getTime() - start) / DAY_MS) }
}

/** The window's end, or now if that is earlier: days that are still to come would lower every average. */
export function countedUntil({ until }: Pick<AnalyticsWindow, 'until'>, now: Date): Date {
  return new Date(Math.min(Date.parse(until), now.getTime()))
}

/** The time just before the window, as long as the part of the window that is over. */
export function previousScope(scope: AnalyticsScope, now: Date): AnalyticsScope {
  const start = Date.parse(scope.since)
  const length = Math.max(1, countedUntil(scope, now).getTime() - start)
  return { ...scope, since: new Date(start - length).toISOString(), until: scope.since }
}

/** The ids of the selected projects. When several or a single one are requested, only those. */
function selectedProjectIds(
  selected: readonly { id: string }[],
  several: readonly string[] = [],
  single?: string,
): string[] {
  const requested = single && !several.length ? [single] : several
  return selected.map(({ id }) => id).filter(id => !requested.length || requested.includes(id))
}

export function isInWindow(at: string, { since, until }: AnalyticsWindow): boolean {
  return at >= since && at <= until
}
