/*
 * Lets people pick the Jira project and issue type for a draft. It holds no state: the choice
 * comes in from useTicketChoice through the card, so closing the panel doesn't lose it. While a
 * ticket is being created both selects and Cancel are disabled.
 */
import type { Project } from '../../../../shared/jira/jiraProjects'
import { Button } from '../../../foundation/components/Button'
import { SearchableSelect } from '../../../foundation/controls/select/SearchableSelect'
import type { useTicketChoice } from './useTicketChoice'

/**
 * Takes whatever useTicketChoice returns, so the card can pass it on by spreading.
 */
interface CreateTicketPanelProps extends ReturnType<typeof useTicketChoice> {
  jiraProjects: readonly Project[]
  creating: boolean
  onCancel: () => void
  /**
   * Gets the project's key, although the select works with its id.
   */
  onCreate: (jiraProjectKey: string, issueTypeId: string) => void
}

export function CreateTicketPanel({
  jiraProjects,
  creating,
  projectId,
  issueTypes,
  issueTypeId,
  loading,
  onProject,
  onIssueType,
  onCancel,
  onCreate,
}: CreateTicketPanelProps) {
  // Undefined as long as nothing is picked, and also when the picked project is no longer in the
  // list. The types and Create are then disabled.
  const project = jiraProjects.find(({ id }) => id === projectId)
  return (
    <div className="brainstorm-draft__create">
      <SearchableSelect
        ariaLabel="Jira project"
        placeholder="Jira project"
        searchPlaceholder="Search projects…"
        value={projectId}
        options={jiraProjects.map(({ id, key, name }) => ({ value: id, label: `${key} — ${name}` }))}
        disabled={creating}
        onChange={onProject}
      />
      <SearchableSelect
        ariaLabel="Issue type"
        placeholder={loading ? 'Loading…' : 'Issue type'}
        searchPlaceholder="Search types…"
        value={issueTypeId}
        options={issueTypes.map(({ id, name }) => ({ value: id, label: name }))}
        disabled={!project || loading || creating}
        onChange={onIssueType}
      />
      <div className="brainstorm-draft__actions">
        <Button small className="push" disabled={creating} onClick={onCancel}>
          Cancel
        </Button>
        <Button
          small
          look="primary"
          busy={creating}
          disabled={!project || !issueTypeId}
          onClick={() => project && issueTypeId && onCreate(project.key, issueTypeId)}
        >
          Create
        </Button>
      </div>
    </div>
  )
}
