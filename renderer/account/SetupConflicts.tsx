/*
 * Turns each conflict of the setup sync into a question with two answers, and passes the chosen
 * one to the caller. `askAbout` finds the words, while the answers keep the same two values,
 * "keep_cloud" and "keep_local", whatever their buttons say. A question goes away only when the
 * caller passes a setup without its conflict; with none left nothing is drawn.
 */
import type { CloudSetupSyncStatus, CloudSyncConflictResolution } from '../../shared/cloud/cloudSetupSync'
import { Button } from '../foundation/components/Button'
import { Heading } from '../foundation/components/Heading'

interface SetupConflictsProps {
  setup: CloudSetupSyncStatus
  onResolve: (input: CloudSyncConflictResolution) => void
}

/** Asks what only a person can decide. */
export function SetupConflicts({ setup, onResolve }: SetupConflictsProps) {
  const { conflicts, status } = setup
  if (!conflicts.length) return null
  // While a sync runs, the questions stay readable but their buttons are disabled, so no second
  // answer can be sent meanwhile.
  const syncing = status === 'syncing'
  return (
    <section className="settings-block">
      <Heading level={4} title={conflicts.length === 1 ? 'One question' : `${conflicts.length} questions`} />
      <ul className="setup-questions">
        {conflicts.map(conflict => {
          const { operationId } = conflict
          const { question, aside, keepCloud, keepLocal } = askAbout(conflict, setup.availableWorkspaces)
          const answer = (resolution: CloudSyncConflictResolution['resolution'], label: string) => (
            <Button small disabled={syncing} onClick={() => onResolve({ operationId, resolution })}>
              {label}
            </Button>
          )
          return (
            <li key={operationId}>
              <div>
                <p>{question}</p>
                <p className="muted small">{aside}</p>
              </div>
              {answer('keep_cloud', keepCloud)}
              {answer('keep_local', keepLocal)}
            </li>
          )
        })}
      </ul>
    </section>
  )
}

/**
 * Words one conflict. A record without a name is called by its id.
 */
function askAbout(
  {
    entityType,
    entityId,
    name = entityId,
    cloudWorkspaceId,
    isDeletedInCloud,
  }: CloudSetupSyncStatus['conflicts'][number],
  workspaces: CloudSetupSyncStatus['availableWorkspaces'],
) {
  // A cloud workspace on the conflict means that the question is whether two workspaces are one,
  // not which version wins. This must come first, as the texts below would offer to replace one
  // with the other.
  if (cloudWorkspaceId) {
    // The workspace may be absent from the available ones; the question then says "a workspace"
    // instead of its name.
    const there = workspaces.find(({ id }) => id === cloudWorkspaceId)
    return {
      question: `Is ${there ? `“${there.name}”` : 'a workspace'} in your account the same as “${name}” here?`,
      aside: 'If not, it comes down as a workspace of its own.',
      keepCloud: 'Same, join them',
      keepLocal: 'Another, keep both',
    }
  }
  // An entity type such as "team_member" with the name "Ada Lind" becomes: team member “Ada Lind”.
  const record = `${entityType.replaceAll('_', ' ')} “${name}”`
  const answers = { keepCloud: 'Keep cloud', keepLocal: 'Keep this desktop' }
  return isDeletedInCloud
    ? {
        question: `The ${record} was deleted in the cloud, and changed on this desktop.`,
        aside: '“Keep cloud” deletes it here too, “Keep this desktop” brings it back everywhere.',
        ...answers,
      }
    : {
        question: `Cloud and this desktop both changed ${record}.`,
        aside: 'What you keep replaces the other one on all your computers.',
        ...answers,
      }
}
