/*
 * Draws a document as a selectable row with its title, space, date of change and, if given, the
 * reason it is listed. The row holds no state: the parent says whether it is selected and is told
 * of clicks.
 */
import './docRow.css'
import { FileText } from 'lucide-react'
import { memo } from 'react'
import type { DocSummary } from '../../shared/confluence/confluence'
import { joinClassNames } from '../foundation/joinClassNames'
import { formatDate } from './formatDate'

interface DocRowProps {
  doc: DocSummary
  /** Why the page stands in the list. */
  reason?: string
  selected: boolean
  /**
   * Without it the button keeps its normal place in the tab order.
   */
  tabIndex?: number
  /**
   * Gets the page's id, so one function can serve all rows. Pass a stable one, or memo can't skip
   * unchanged rows.
   */
  onSelect: (docId: string) => void
}

/** One page of a list to choose from. */
export const DocRow = memo(function DocRow({ doc, reason, selected, tabIndex, onSelect }: DocRowProps) {
  return (
    <li className="doc-row">
      <button
        type="button"
        tabIndex={tabIndex}
        className={joinClassNames('qm-row', selected && 'qm-row--selected')}
        aria-current={selected || undefined}
        onClick={() => onSelect(doc.id)}
      >
        <FileText />
        <span className="doc-row__name">
          <strong className="cut">{doc.title}</strong>
          <span className="muted small cut">
            {doc.spaceId} · updated {formatDate(doc.updatedAt)}
            {reason && ` · ${reason}`}
          </span>
        </span>
      </button>
    </li>
  )
})
