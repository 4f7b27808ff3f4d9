/*
 * Shows a ticket's history as one list: its creation, its status moves, its linked commits and its
 * merge requests, with warnings above where the records disagree. The outer component turns the
 * ticket and the sync time into a key and a state string, and the inner one reads the data through
 * the bridge whenever that string changes. Nothing is drawn before there is data, or when there is
 * too little to tell.
 */
import './ticketTruth.css'
import { TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import type { TicketTruth } from '../../../shared/insights/insights'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Heading } from '../../foundation/components/Heading'
import { useNewestReply } from '../../foundation/useNewestReply'
import { countOf } from '../../model/countOf'
import { formatDate } from '../../model/formatDate'

interface TicketTruthPanelProps {
  /**
   * The update time is needed only to notice that the ticket has changed.
   */
  ticket: Pick<Ticket, 'id' | 'updatedAt'>
  /** When GitLab was read last. */
  syncedAt?: string
}

/** Where a ticket really is: the way it went through its statuses, beside the code that belongs to it. */
export function TicketTruthPanel({ ticket: { id, updatedAt }, syncedAt }: TicketTruthPanelProps) {
  // The key gives each ticket its own panel instance, so a reply kept for one ticket can't show
  // under another. A missing sync time becomes the word "undefined" in the string, which still
  // changes once a first sync time is there.
  return <Panel key={id} id={id} state={`${updatedAt} ${syncedAt}`} />
}

/** @param state changes whenever the ticket or its code may have changed, and so has the truth read again */
function Panel({ id, state }: { id: string; state: string }) {
  // A failed read counts as no data instead of raising an error. With keepLast the steps stay in
  // view while the same ticket is read again.
  const truth = useNewestReply(
    state,
    () => window.quartzMill.getTicketTruth(id).catch((): undefined => undefined),
    { keepLast: true },
  )
  if (!truth) return null
  const { ticket, transitions, commits, mergeRequests, realityChecks } = truth
  // Commits don't count here: a ticket with commits but no moves, merge requests or checks draws
  // nothing.
  if (transitions.length + mergeRequests.length + realityChecks.length === 0) return null
  return (
    <section className="task-section ticket-truth">
      <header className="panel__head">
        <Heading line level={3} label="Truth" title="Where this really is" />
      </header>
      {realityChecks.map(check => (
        <p key={check} className="ticket-truth__check" data-tone="warn">
          <TriangleAlert size={14} />
          {check}
        </p>
      ))}
      <ol>
        <Step title="Created">{formatDate(ticket.createdAt)}</Step>
        {transitions.map((transition, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two moves may be alike, and none changes its place
          <Step key={index} title={describeMove(transition)}>
            {formatDate(transition.at)}
            {transition.actor && ` · ${transition.actor}`} · {formatDwell(transition.dwellDays)} in status
          </Step>
        ))}
        {commits[0] && (
          <Step title={countOf(commits.length, 'linked commit')}>
            latest {formatDate(commits[0].committedAt)}
          </Step>
        )}
        {mergeRequests.map(({ iid, title, state, authorName, updatedAt: changedAt, webUrl }) => (
          <Step
            key={webUrl}
            title={
              <a href={webUrl} target="_blank" rel="noreferrer">
                !{iid} {title}
              </a>
            }
          >
            <span className="qm-pill" data-tone={MERGE_REQUEST_TONES[state]}>
              {state}
            </span>
            {authorName && ` · ${authorName}`} · {formatDate(changedAt)}
          </Step>
        ))}
      </ol>
    </section>
  )
}

/**
 * Typed by the states of a merge request, so a state added to that type fails to compile until it
 * has a tone. The panel reads this only while rendering, when the module has been evaluated, so it
 * may stand below.
 */
const MERGE_REQUEST_TONES: Record<TicketTruth['mergeRequests'][number]['state'], string> = {
  opened: 'info',
  merged: 'ok',
  closed: 'bad',
  locked: 'bad',
}

/**
 * One entry of the list: what happened, and below it in small print when and by whom.
 */
function Step({ title, children }: { title: ReactNode; children: ReactNode }) {
  return (
    <li className="ticket-truth__step">
      <p>{title}</p>
      <p className="muted small">{children}</p>
    </li>
  )
}

/**
 * A move without an earlier status shows only its target, such as "To Do". Others read "To Do →
 * Done".
 */
function describeMove({ fromStatus, toStatus }: TicketTruth['transitions'][number]): string {
  return fromStatus ? `${fromStatus} → ${toStatus}` : toStatus
}

/**
 * Below one day the stay is told in whole hours, at least 1h, so 0 days read "1h" and not "0h".
 * From one day on it is rounded to whole days, so 1.5 gives "2d".
 */
export function formatDwell(days: number): string {
  return days >= 1 ? `${Math.round(days)}d` : `${Math.max(1, Math.round(days * 24))}h`
}
