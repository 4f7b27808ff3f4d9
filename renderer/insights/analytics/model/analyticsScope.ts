/*
 * Turns a choice of time, repositories and spaces into query input on the one hand and into words
 * for the assistant on the other. windowInput decides which part of a time window counts, and the
 * wording is built on its answer, so a half-made choice falls back the same way in both.
 */
import type { AnalyticsQueryInput, AnalyticsTimeScope } from '../../../../shared/insights/analytics'
import type { Sprint } from '../../../../shared/jira/jiraProjects'
import type { AssistantQuestion } from '../../../model/AssistantQuestion'

export const ANALYTICS_TIME_SCOPE_OPTIONS: readonly { value: AnalyticsTimeScope; label: string }[] = [
  { value: '24h', label: 'Last 24 hours' },
  { value: '72h', label: 'Last 72 hours' },
  { value: '7d', label: 'Last 7 days' },
  { value: '14d', label: 'Last 14 days' },
  { value: '30d', label: 'Last 30 days' },
  { value: '60d', label: 'Last 60 days' },
  { value: '90d', label: 'Last 90 days' },
]

export interface ScopeOption {
  value: string
  label: string
}

export interface TimeWindow {
  mode: 'relative' | 'sprint' | 'custom'
  /** Also counts in the other modes, as long as no sprint or not both dates are chosen. */
  timeScope: AnalyticsTimeScope
  sprintId: string
  /** Both dates are days, "YYYY-MM-DD". */
  customSince: string
  customUntil: string
}

export const initialTimeWindow: TimeWindow = {
  mode: 'relative',
  timeScope: '7d',
  sprintId: '',
  customSince: '',
  customUntil: '',
}

/** The ids that a request names for a choice: none when the choice leaves nothing out. */
export function scopedSelectionIds(
  chosen: readonly string[],
  offered: readonly ScopeOption[],
): string[] | undefined {
  if (chosen.length === 0) return undefined
  // With a, b and c offered, ['c', 'a'] goes out in that order, and all three give undefined.
  // ['gone'] gives an empty list, which stays distinct from undefined.
  const known = chosen.filter(id => offered.some(({ value }) => value === id))
  // Comparing lengths works as long as chosen names no id twice.
  return known.length === offered.length ? undefined : known
}

/**
 * Leaves timeScope out, so an empty object means that the caller's relative range applies.
 */
export function windowInput({
  mode,
  sprintId,
  customSince,
  customUntil,
}: TimeWindow): Partial<AnalyticsQueryInput> {
  if (mode === 'sprint' && sprintId) return { sprintId }
  // The end is moved to the last millisecond of its day in UTC. Without that, the same day for
  // both dates would cover no time at all.
  if (mode === 'custom' && customSince && customUntil)
    return { customSince, customUntil: `${customUntil}T23:59:59.999Z` }
  return {}
}

export function describeMultiScopeSelection(
  options: readonly ScopeOption[],
  chosen: readonly string[],
  allLabel: string,
): string {
  if (options.length === 0) return 'None selected'
  if (chosen.length === 0 || chosen.length === options.length) return allLabel
  // A single id that is not among the options has no label to show and ends up as "1 selected".
  const only = chosen.length === 1 && options.find(({ value }) => value === chosen[0])
  return only ? only.label : `${chosen.length} selected`
}

interface Period {
  window: TimeWindow
  sprints: readonly Pick<Sprint, 'id' | 'name'>[]
  tab: 'dashboard' | 'leaderboard'
  repos: string
  spaces: string
}

/**
 * Both texts share the period and the closing points; only prompt names the tool to use.
 */
export function buildPeriodPrompt({ window, sprints, tab, repos, spaces }: Period): AssistantQuestion {
  const period = `Analyze team activity for ${describeWindow(window, sprints)} in the ${tab} tab (repos: ${repos}; Jira: ${spaces}).`
  const points = 'standouts, imbalances, and anything that needs attention.'
  return {
    prompt: `${period} Use query_team_analytics for the numbers, then call out ${points}`,
    shown: `${period} Call out ${points}`,
  }
}

function describeWindow(window: TimeWindow, sprints: Period['sprints']): string {
  const { sprintId, customSince, customUntil } = windowInput(window)
  // A sprint that is not in the list is named by its id.
  if (sprintId) return `the sprint "${sprints.find(({ id }) => id === sprintId)?.name ?? sprintId}"`
  // Takes the plain day from window, since the customUntil returned by windowInput carries the
  // time of day and would put it into the sentence.
  if (customUntil) return `${customSince} to ${window.customUntil}`
  const scope = ANALYTICS_TIME_SCOPE_OPTIONS.find(({ value }) => value === window.timeScope)
  return scope?.label.toLowerCase() ?? window.timeScope
}
