/*
 * Draws one contributor as a card: who they are, their tickets with category and outcome, and a
 * closing note on their impact. It keeps no state and shows the tickets in the order in which they
 * come. `markOf` picks the mark beside each outcome.
 */
import { Avatar } from '../../../foundation/components/Avatar'
import { StatusMark } from '../../../foundation/components/StatusMark'
import { type ContributionTicket, type Contributor, UNATTRIBUTED } from '../model/contributionReport'
import { outcomeClass } from '../model/filterContributions'

export function ContributorCard({ contributor }: { contributor: Contributor }) {
  // The number in the head is the length of the same `tickets` that are listed below it. For the
  // unattributed entry the avatar gets no name, though `displayName` is still written out as the
  // title.
  const { id, displayName, handle, avatarUrl, tickets, impactSummary } = contributor
  return (
    <article className="contributions__part" aria-label={displayName}>
      <header className="panel__head">
        <Avatar name={id === UNATTRIBUTED ? undefined : displayName} url={avatarUrl} />
        <h4 className="cut">{displayName}</h4>
        {handle && <span className="muted small cut">{handle}</span>}
        <span className="push muted number">{tickets.length}</span>
      </header>
      <ul>
        {tickets.map(({ id, key, description, category, outcome, status }) => (
          <li key={id} className="qm-row contribution">
            <span className="key contribution__key">{key}</span>
            <span className="contribution__text">
              <span className="cut">{description}</span>
              <span className="contribution__category muted small cut">{category}</span>
            </span>
            <StatusMark className="contribution__outcome" category={markOf(outcome, status)}>
              <span className="cut">{outcome}</span>
            </StatusMark>
          </li>
        ))}
      </ul>
      <p className="contributions__note muted">{impactSummary}</p>
    </article>
  )
}

/** The same mark as on the board, except for tickets that ended without being done: they have a mark of their own. */
function markOf(outcome: string, status: ContributionTicket['status']) {
  const look = outcomeClass(outcome)
  // An 'in-progress' look says too little, so the ticket's own status decides the mark there. Any
  // other look wins over the status.
  return look === 'in-progress' ? status : look
}
