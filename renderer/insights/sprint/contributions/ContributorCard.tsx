import type { Contributor } from '../model/contributionReport'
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
        {tickets.map(({ id, key, description, category, outcome }) => (
          <li key={id} className="qm-row contribution">
            <span className="key contribution__key">{key}</span>
            <span className="contribution__text">
              <span className="cut">{description}</span>
              <span className="muted small">{category}</span>
            </span>
            <span className="qm-pill push" data-tone={outcomeClass(outcome)}>
              {outcome}
            </span>
          </li>
        ))}
      </ul>
      <p className="contributions__note muted">{impactSummary}</p>
    </article>
  )
}
