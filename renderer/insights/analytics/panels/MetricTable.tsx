/*
 * Renders one metric section as a table that can be sorted by its three columns. The section
 * supplies the texts, the rows and the format of the values; the component adds just the state of
 * the sorting. A click on a head changes that state, and the next render has sortAnalyticsRows
 * make a freshly ordered copy. The section itself is left unchanged.
 */
import './analyticsTable.css'
import { useState } from 'react'
import type { AnalyticsUserRow } from '../../../../shared/insights/analytics'
import { Avatar } from '../../../foundation/components/Avatar'
import {
  type MetricSection,
  type SortDirection,
  type SortKey,
  sortAnalyticsRows,
} from '../model/metricSections'
import { AnalyticsPanel } from './AnalyticsPanel'

interface MetricTableProps {
  section: MetricSection
  /**
   * With this callback the names become buttons. Without it they are plain text, and `rowTooltip`
   * has no effect.
   */
  onSelectRow?: (row: AnalyticsUserRow) => void
  rowTooltip?: string
}

export function MetricTable({ section, onSelectRow, rowTooltip }: MetricTableProps) {
  // Starting by rank in descending order shows the rows as they came. The state belongs to the
  // component, so new rows for a mounted table keep the chosen order.
  const [sort, setSort] = useState<{ key: SortKey; direction: SortDirection }>({
    key: 'rank',
    direction: 'desc',
  })
  const { title, subtitle, rows, valueColumn, format } = section

  function sortBy(key: SortKey) {
    // A second click on the same head turns the direction around. A new column starts with the
    // direction that is most useful: names from A, numbers from the highest.
    if (key === sort.key) setSort({ key, direction: sort.direction === 'asc' ? 'desc' : 'asc' })
    else setSort({ key, direction: key === 'user' ? 'asc' : 'desc' })
  }
  // Called as a function and not used as a component. A component defined in here would be a new
  // type at each render, so React would remount the buttons and a click would lose the keyboard
  // focus.
  const head = (key: SortKey, label: string) => {
    // Just the active column has `aria-sort` and an arrow, so that screen readers and eyes learn
    // the same about the order.
    const active = key === sort.key
    const ascending = sort.direction === 'asc'
    return (
      <th
        className={key === 'user' ? undefined : 'number'}
        aria-sort={active ? (ascending ? 'ascending' : 'descending') : undefined}
      >
        <button type="button" onClick={() => sortBy(key)}>
          {label}
          {active && (ascending ? ' ↑' : ' ↓')}
        </button>
      </th>
    )
  }

  return (
    <AnalyticsPanel title={title} subtitle={subtitle} empty={rows.length === 0 && 'No data in this period.'}>
      <table className="qm-table analytics-table metric-table">
        <thead>
          <tr>
            {head('rank', 'Rank')}
            {head('user', 'User')}
            {head('value', valueColumn)}
          </tr>
        </thead>
        <tbody>
          {sortAnalyticsRows(rows, sort.key, sort.direction).map((row, index) => (
            <tr key={row.userKey}>
              <td className="number muted">{index + 1}</td>
              <td>
                <span className="analytics__person">
                  <Avatar name={row.displayName} url={row.avatarUrl} />
                  {onSelectRow ? (
                    <button
                      type="button"
                      className="analytics-table__row cut"
                      data-tooltip={rowTooltip}
                      onClick={() => onSelectRow(row)}
                    >
                      {row.displayName}
                    </button>
                  ) : (
                    <span className="cut" data-tooltip={row.displayName}>
                      {row.displayName}
                    </span>
                  )}
                </span>
              </td>
              <td className="number">{format(row.value)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </AnalyticsPanel>
  )
}
