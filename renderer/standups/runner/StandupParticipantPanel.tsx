/*
 * Lays out one member's turn: name and brief at the top, then the ticket cards, then status
 * changes, comments and commits. It holds no state of its own. Clicks go up through onOpenTicket
 * and onOpenCommit, and the choice of a commit comes back as selectedCommitId to mark its row.
 * Status changes and comments carry just a ticket id, which is looked up in ticketsById before
 * their row can open anything.
 */
import { ArrowRightLeft, GitCommitHorizontal, MessageSquare, TriangleAlert } from 'lucide-react'
import type { TeamBrief, TeamCommitActivity, TeamMemberActivity } from '../../../shared/insights/teamActivity'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Avatar } from '../../foundation/components/Avatar'
import { excerptOf } from '../../model/excerptOf'
import { formatDateTime } from '../../model/formatDateTime'
import { ActivityRow } from './ActivityRow'
import { ActivitySection } from './ActivitySection'
import { measureName } from './measureName'
import { StandupTicketCards } from './StandupTicketCards'

interface StandupParticipantPanelProps {
  activity: TeamMemberActivity
  avatarUrl?: string
  /** The participant's part of the team's brief. */
  brief?: TeamBrief['members'][number]
  /** The tickets of all members, by id. An activity opens its ticket if it is among them. */
  ticketsById: ReadonlyMap<string, Ticket>
  /**
   * Undefined while no commit is open, in which case no row is marked.
   */
  selectedCommitId?: string
  onOpenTicket: (ticket: Ticket) => void
  onOpenCommit: (commit: TeamCommitActivity) => void
}

/** Shows the participant whose turn it is, and what they have worked on. */
export function StandupParticipantPanel({
  activity: { member, tickets, statusChanges, comments, commits },
  avatarUrl,
  brief,
  ticketsById,
  selectedCommitId,
  onOpenTicket,
  onOpenCommit,
}: StandupParticipantPanelProps) {
  /** The function that opens the ticket, if it can be opened. */
  const opener = (ticketId: string) => {
    // The lookup happens during render, so a row knows beforehand whether it leads anywhere, and
    // the click needs no check of its own.
    const ticket = ticketsById.get(ticketId)
    // For an unknown id this yields undefined instead of a function, and the row then gets no
    // onOpen at all.
    return ticket && (() => onOpenTicket(ticket))
  }
  // Missing parts fall back or vanish. The brief's box is left out if it has neither a summary nor
  // blockers. A status change without an old name reads "Unknown → Done", and one without a new
  // name shows the category instead. A commit's note joins its ticket keys and its date with a
  // dot, as in "A-1, A-2 · date". Without keys the first part is an empty string, which the filter
  // drops, so the date stands alone without a leading dot.
  return (
    <article className="standup-person">
      <header className="standup-person__hero">
        <Avatar name={member.displayName} url={avatarUrl} />
        <div className="standup-person__words">
          <p className="standup-stage__label">Participant</p>
          <h2 className="standup-person__name" style={measureName(member.displayName)}>
            {member.displayName}
          </h2>
          {brief && (brief.summary || brief.blockers.length > 0) && (
            <div className="standup-person__brief">
              {brief.summary && <p>{brief.summary}</p>}
              {brief.blockers.length > 0 && (
                <ul>
                  {brief.blockers.map(blocker => (
                    <li key={blocker}>
                      <TriangleAlert />
                      <span>{blocker}</span>
                    </li>
                  ))}
                </ul>
              )}
            </div>
          )}
        </div>
      </header>
      <StandupTicketCards memberId={member.id} tickets={tickets} onOpenTicket={onOpenTicket} />
      <div className="panels standup-person__activity">
        <ActivitySection icon={ArrowRightLeft} title="Status changes">
          {statusChanges.map(change => (
            <ActivityRow
              key={change.id}
              mark={change.ticketKey}
              title={change.ticketTitle}
              note={`${change.fromStatusName ?? 'Unknown'} → ${change.toStatusName ?? change.toStatusCategory}`}
              onOpen={opener(change.ticketId)}
            />
          ))}
        </ActivitySection>
        <ActivitySection icon={MessageSquare} title="Comments">
          {comments.map(({ ticketId, ticketKey, comment }) => (
            <ActivityRow
              key={comment.id}
              mark={ticketKey}
              title={comment.author.displayName}
              note={excerptOf(comment.body.body)}
              onOpen={opener(ticketId)}
            />
          ))}
        </ActivitySection>
        <ActivitySection icon={GitCommitHorizontal} title="Commits">
          {commits.map(commit => (
            <ActivityRow
              key={commit.id}
              mark={commit.shortSha}
              title={commit.title}
              note={[commit.linkedJiraKeys.join(', '), formatDateTime(commit.committedAt)]
                .filter(Boolean)
                .join(' · ')}
              selected={commit.id === selectedCommitId}
              onOpen={() => onOpenCommit(commit)}
            />
          ))}
        </ActivitySection>
      </div>
    </article>
  )
}
