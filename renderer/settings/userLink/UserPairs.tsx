import { Button } from '../../foundation/components/Button'

interface UserPair {
  id: string
  jiraName: string
  gitlabName: string
  note?: string
  action: string
  tooltip?: string
  onAct: () => void
}

/** Who is whom, or may be. */
export function UserPairs({ pairs, disabled }: { pairs: UserPair[]; disabled: boolean }) {
  return (
    <ul className="user-pairs">
      {pairs.map(({ id, jiraName, gitlabName, note, action, tooltip, onAct }) => (
        <li key={id} className="user-pairs__pair">
          <span className="cut">{jiraName}</span>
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
