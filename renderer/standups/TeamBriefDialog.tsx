/*
 * Lays out a finished team brief as a dialog with one section per member, in the order in which
 * the brief lists them. Each section always states its counts of commits, tickets and merge
 * requests, while the summary, the blockers, the ticket keys and the merge requests appear only if
 * there are any. It holds no state and loads nothing: the caller hands in the brief and the
 * pictures, and decides through the callbacks what regenerating and closing do.
 */
import './teamBrief.css'
import { GitMerge, RefreshCw, TriangleAlert } from 'lucide-react'
import type { TeamBrief } from '../../shared/insights/teamActivity'
import { Avatar } from '../foundation/components/Avatar'
import { Button } from '../foundation/components/Button'
import { Dialog } from '../foundation/components/Dialog'
import { EmptyState } from '../foundation/components/EmptyState'
import { countOf } from '../model/countOf'
import { formatDateTime } from '../model/formatDateTime'

interface TeamBriefDialogProps {
  /**
   * Replaced as a whole by the caller when a new brief is there; the dialog itself never changes
   * it.
   */
  brief: TeamBrief
  /** The members' pictures, by member id. */
  avatars: ReadonlyMap<string, string>
  teamName: string
  /**
   * Makes the "Regenerate" button busy. The brief that is shown meanwhile is still the old one,
   * and "Close" keeps working.
   */
  regenerating: boolean
  onRegenerate: () => void
  onClose: () => void
}

/** What each member did overnight, and what is in their way. */
export function TeamBriefDialog({
  brief: { generatedAt, members },
  avatars,
  teamName,
  regenerating,
  onRegenerate,
  onClose,
}: TeamBriefDialogProps) {
  const generated = `Generated ${formatDateTime(generatedAt)}`
  // One member with a summary is enough: with three members and a single summary, the note gives
  // only the time. If no member has one, the note adds that the AI layer was skipped and what it
  // needs. The counts and lists below don't depend on this, so a brief without summaries is still
  // of use.
  const isSummarised = members.some(({ summary }) => summary)
  return (
    <Dialog
      label="Overnight brief"
      title={teamName}
      note={
        isSummarised
          ? generated
          : `${generated} · AI summary layer skipped — connect OpenRouter and pick a model`
      }
      className="team-brief"
      onClose={onClose}
    >
      <div className="team-brief__members qm-scroll">
        {members.length === 0 && (
          <EmptyState title="No member activity">
            Sync Jira and GitLab, then regenerate the brief to pull in the latest activity.
          </EmptyState>
        )}
        {members.map(
          ({ memberId, displayName, commitCount, ticketKeys, mergeRequests, blockers, summary }) => (
            <section key={memberId} className="team-brief__member">
              <header>
                <Avatar name={displayName} url={avatars.get(memberId)} />
                <h3 className="cut">{displayName}</h3>
                <ul className="team-brief__facts">
                  <li>{countOf(commitCount, 'commit')}</li>
                  <li>{countOf(ticketKeys.length, 'ticket')}</li>
                  <li>{countOf(mergeRequests.length, 'merge request')}</li>
                </ul>
              </header>
              {summary && <p className="team-brief__summary">{summary}</p>}
              {blockers.length > 0 && (
                <ul className="team-brief__list" data-tone="warn">
                  {blockers.map(blocker => (
                    <li key={blocker}>
                      <TriangleAlert />
                      <span>{blocker}</span>
                    </li>
                  ))}
                </ul>
              )}
              {ticketKeys.length > 0 && (
                <ul className="team-brief__keys">
                  {ticketKeys.map(key => (
                    <li key={key} className="qm-chip key">
                      {key}
                    </li>
                  ))}
                </ul>
              )}
              {mergeRequests.length > 0 && (
                <ul className="team-brief__list">
                  {mergeRequests.map(({ iid, title, state }) => (
                    <li key={`${iid} ${title}`}>
                      <GitMerge />
                      <span className="cut">{title}</span>
                      <span className="push muted">{state}</span>
                    </li>
                  ))}
                </ul>
              )}
            </section>
          ),
        )}
      </div>
      <footer className="qm-dialog__foot">
        <Button icon={RefreshCw} busy={regenerating} onClick={onRegenerate}>
          Regenerate
        </Button>
        <Button onClick={onClose}>Close</Button>
      </footer>
    </Dialog>
  )
}
