/*
 * Three figures below the list of pages, worked out from the props at each render, so no state is
 * held. A page counts as stored if its summary says so or if its document was opened.
 */
import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence/confluence'
import { formatDate } from '../../model/formatDate'

interface DocsHealthProps {
  docs: readonly DocSummary[]
  documentsById: Readonly<Record<string, ConfluenceDocument | undefined>>
  activeSpaceId?: string
}

/** How many of the space's pages are stored here with their text, and when one was last updated. */
export function DocsHealth({ docs, documentsById, activeSpaceId }: DocsHealthProps) {
  // The "or" counts a page once even when both hold.
  const cachedCount = docs.filter(({ id, bodyCached }) => bodyCached || documentsById[id]).length
  // With 2 of 3 pages stored this is 67. An empty list gives 0, since 0 / 0 would show as NaN%.
  const coverage = docs.length > 0 ? Math.round((cachedCount / docs.length) * 100) : 0
  // The times are sorted as text, which follows time only while they share one ISO format and
  // zone.
  const latest = docs
    .map(({ updatedAt }) => updatedAt)
    .toSorted()
    .at(-1)
  return (
    <dl className="qm-readouts docs__health" aria-label="Docs sync coverage">
      <DocsHealthMetric label="Space" value={activeSpaceId ?? 'All'} />
      <DocsHealthMetric label="Cached previews" value={`${cachedCount.toLocaleString()} · ${coverage}%`} />
      <DocsHealthMetric label="Latest update" value={latest ? formatDate(latest) : 'None'} />
    </dl>
  )
}

function DocsHealthMetric({ label, value }: { label: string; value: string }) {
  return (
    <div className="qm-readout">
      <dt className="qm-readout__label cut">{label}</dt>
      <dd className="docs__figure cut">{value}</dd>
    </div>
  )
}
