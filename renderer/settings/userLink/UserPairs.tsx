/*
 * Draws pairs of names as rows, each with one button. It knows nothing of links or suggestions:
 * the caller gives the wording and the action, and one flag disables all the buttons together.
 */
import { Avatar } from '../../foundation/components/Avatar'
import { Button } from '../../foundation/components/Button'

interface UserPair {
  /**
   * Serves as the React key, so it has to be unique within the list. Suggestions join both user
   * ids for this.
   */
  id: string
  /**
   * Belongs to the Jira user. The GitLab user is shown by name only.
   */
  avatarUrl?: string
  jiraName: string
  gitlabName: string
  note?: string
  action: string
  tooltip?: string
  onAct: () => void
}

/** People of Jira beside the same people in GitLab, linked or only suggested. */
export function UserPairs({ pairs, disabled }: { pairs: UserPair[]; disabled: boolean }) {
  return (
    <ul className="user-pairs">
      {pairs.map(({ id, avatarUrl, jiraName, gitlabName, note, action, tooltip, onAct }) => (
        <li key={id} className="user-pairs__pair">
          <span className="user-pairs__person">
            <Avatar name={jiraName} url={avatarUrl} />
            <span className="cut">{jiraName}</span>
          </span>
          <span className="muted"> ↔ </span>
          <span className="cut">{gitlabName}</span>
          <span className="muted small number">{note}</span>
          <Button small disabled={disabled} tooltip={tooltip} onClick={onAct}>
            {action}
          </Button>
        </li>
      ))}
    </ul>
  )
}
