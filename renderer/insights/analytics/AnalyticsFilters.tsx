/*
 * Renders the row of filters above the analytics: the time window, then repositories and Jira
 * spaces for the services that are connected. The scope object owns all the values; this component
 * reads them and reports changes through changeWindow and the two setters. The chosen mode decides
 * which extra inputs follow the time choice: a sprint list, two dates or nothing.
 */
import type { ReactNode } from 'react'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import { MultiSelect } from '../../foundation/controls/MultiSelect'
import { Select } from '../../foundation/controls/select/Select'
import { ANALYTICS_TIME_SCOPE_OPTIONS } from './model/analyticsScope'
import type { AnalyticsScope } from './useAnalyticsScope'

/**
 * Relative periods share one list with two modes, so the select's value is either a timeScope or a
 * mode. The const assertion keeps the values as literal types, which chooseTime relies on.
 */
const TIME_OPTIONS = [
  ...ANALYTICS_TIME_SCOPE_OPTIONS,
  { value: 'sprint', label: 'Sprint window' },
  { value: 'custom', label: 'Custom range' },
] as const

interface AnalyticsFiltersProps {
  scope: AnalyticsScope
  sprints: readonly Sprint[]
  jiraConnected: boolean
  gitlabConnected: boolean
}

export function AnalyticsFilters({ scope, sprints, jiraConnected, gitlabConnected }: AnalyticsFiltersProps) {
  // This window is the chosen time window and hides the browser's global of the same name within
  // the component.
  const { window, changeWindow } = scope
  const { mode, timeScope, sprintId, customSince, customUntil } = window

  // Splits the single choice back into mode and timeScope. Sprint mode keeps an earlier sprintId;
  // if that is empty it takes the first sprint, and with no sprints it stays empty. With sprintId
  // '' and sprints 'a' and 'b', the change is { mode: 'sprint', sprintId: 'a' }.
  function chooseTime(chosen: string) {
    const value = chosen as (typeof TIME_OPTIONS)[number]['value']
    if (value === 'custom') changeWindow({ mode: value })
    else if (value === 'sprint') changeWindow({ mode: value, sprintId: sprintId || (sprints[0]?.id ?? '') })
    else changeWindow({ mode: 'relative', timeScope: value })
  }

  // In relative mode the select shows the timeScope, otherwise the mode itself. The two dates
  // limit each other: From can't be picked later than To, nor To earlier than From. An empty date
  // becomes undefined, so that no limit is set on the other input.
  return (
    <div className="inline-filters">
      <InlineFilter label="Time">
        <Select
          variant="inline"
          ariaLabel="Time"
          options={TIME_OPTIONS}
          value={mode === 'relative' ? timeScope : mode}
          onChange={chooseTime}
        />
      </InlineFilter>
      {mode === 'sprint' && (
        <InlineFilter label="Sprint">
          <Select
            variant="inline"
            ariaLabel="Sprint"
            options={sprints.map(({ id, name, state }) => ({ value: id, label: `${name} (${state})` }))}
            placeholder={sprints.length > 0 ? 'Select sprint' : 'No sprints synced'}
            disabled={sprints.length === 0}
            value={sprintId}
            onChange={next => changeWindow({ sprintId: next })}
          />
        </InlineFilter>
      )}
      {mode === 'custom' && (
        <>
          <InlineFilter label="From">
            <input
              type="date"
              aria-label="From"
              className="inline-filter__date"
              value={customSince}
              max={customUntil || undefined}
              onChange={event => changeWindow({ customSince: event.target.value })}
            />
          </InlineFilter>
          <InlineFilter label="To">
            <input
              type="date"
              aria-label="To"
              className="inline-filter__date"
              value={customUntil}
              min={customSince || undefined}
              onChange={event => changeWindow({ customUntil: event.target.value })}
            />
          </InlineFilter>
        </>
      )}
      {gitlabConnected && (
        <InlineFilter label="Repos">
          <MultiSelect
            variant="inline"
            options={scope.repoOptions}
            allLabel="All selected repos"
            value={scope.gitlabProjectIds}
            onChange={scope.setGitlabProjectIds}
          />
        </InlineFilter>
      )}
      {jiraConnected && (
        <InlineFilter label="Jira">
          <MultiSelect
            variant="inline"
            options={scope.spaceOptions}
            allLabel="All spaces"
            value={scope.jiraProjectIds}
            onChange={scope.setJiraProjectIds}
          />
        </InlineFilter>
      )}
    </div>
  )
}

/** A multiple choice has no name of its own, so the group names it. */
function InlineFilter({ label, children }: { label: string; children: ReactNode }) {
  // The visible label is hidden from screen readers because the group already carries the same
  // text as its name, which would otherwise be read twice.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a field set can't stand in a line
    <div className="inline-filter" role="group" aria-label={label}>
      <span aria-hidden>{label}</span>
      {children}
    </div>
  )
}
