import { StatusMark } from '../../../foundation/components/StatusMark'
import type { ContributionTicket, Contributor } from '../model/contributionReport'
import { outcomeClass } from '../model/filterContributions'

export function ContributorCard({ contributor }: { contributor: Contributor }) {
  const { displayName, handle, tickets, impactSummary } = contributor
  return (
    <article className="contributions__part" aria-label={displayName}>
      <header className="panel__head">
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
              <span className="muted small">{category}</span>
            </span>
            <StatusMark className="push" category={markOf(outcome, status)}>
              {outcome}
            </StatusMark>
          </li>
        ))}
      </ul>
      <p className="contributions__note muted">{impactSummary}</p>
    </article>
  )
}

/** As the board marks it, and apart from the rest what ended without being done. */
function markOf(outcome: string, status: ContributionTicket['status']) {
  const look = outcomeClass(outcome)
  return look === 'in-progress' ? status : look
}
