/*
 * Shows the scope that the next question takes and saves a new choice to the preferences. It keeps
 * no state: a choice goes out through `onSaveSettings`, and the controls show whatever comes back
 * in `chosen`. An override replaces them with a chip, since the saved scope does not apply while
 * it is set.
 */
import { X } from 'lucide-react'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import type { SetAgentSettingsInput } from '../../../shared/workspaces/preferences'
import { Select } from '../../foundation/controls/select/Select'
import {
  type ChosenScope,
  listAgentScopeOptions,
  type ScopeOverride,
  shortSprintLabel,
} from './model/agentScope'

interface ScopeToolsProps {
  chosen: ChosenScope
  sprints: readonly Sprint[]
  override?: ScopeOverride
  jiraConnected: boolean
  onClearOverride: () => void
  onSaveSettings: (change: SetAgentSettingsInput) => void
}

/** The controls that choose what the next question is about. */
export function ScopeTools({
  chosen,
  sprints,
  override,
  jiraConnected,
  onClearOverride,
  onSaveSettings,
}: ScopeToolsProps) {
  if (override)
    return (
      <button
        type="button"
        className="qm-chip agent-composer__focus"
        data-tooltip="Clear focus and return to the saved scope"
        onClick={onClearOverride}
      >
        <span className="cut">{override.label}</span>
        <X />
      </button>
    )

  // `sprint` may be a fallback that nobody has picked, and it is set for the other scope types
  // too. Changing the scope saves its id along, so the sprint on display becomes the chosen one.
  const { type, project, sprint } = chosen
  const options = listAgentScopeOptions()
  // Always found, because the options are built from a record that has an entry for each scope
  // type.
  const scope = options.find(({ value }) => value === type)!
  // The open menu tells sprints apart by state, as in “Sprint 12 (active)”. The closed control
  // shows a shortened name instead.
  const sprintOptions = sprints.map(({ id, name, state }) => ({ value: id, label: `${name} (${state})` }))
  return (
    <>
      <Select
        ariaLabel="Scope"
        className="agent-composer__scope"
        variant="inline"
        menuPlacement="top"
        placeholder={jiraConnected ? 'Scope' : 'Connect Jira'}
        value={jiraConnected ? type : undefined}
        // A sprint is shown by the control beside this one, and there is no room for the project as well.
        displayLabel={
          jiraConnected && project && type !== 'sprint' ? `${scope.label} · ${project.key}` : undefined
        }
        options={options}
        disabled={!jiraConnected}
        onChange={value =>
          onSaveSettings({ agentScopeType: value as ChosenScope['type'], agentScopeSprintId: sprint?.id })
        }
      />
      {type === 'sprint' && (
        <Select
          ariaLabel="Sprint"
          variant="inline"
          menuPlacement="top"
          placeholder="Sprint"
          value={sprint?.id}
          displayLabel={sprint && shortSprintLabel(sprint.name)}
          options={sprintOptions}
          disabled={!jiraConnected || sprintOptions.length === 0}
          onChange={agentScopeSprintId => onSaveSettings({ agentScopeType: type, agentScopeSprintId })}
        />
      )}
    </>
  )
}
