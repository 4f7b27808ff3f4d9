/*
 * Describes the ranking tables as data and sorts their rows. A query result becomes a list of
 * sections, each with its texts, its rows and the way to write its values, so that one table
 * component can render them without knowing the metric. The rows are handed on by reference;
 * sorting works on copies, and thus the result stays as it came.
 */
import type { AnalyticsQueryResult, AnalyticsUserRow } from '../../../../shared/insights/analytics'
import { formatCount, formatDecimal } from './formats'

export interface MetricSection {
  id: string
  title: string
  subtitle: string
  rows: AnalyticsUserRow[]
  valueColumn: string
  /**
   * Gets the bare value of a row and returns the text for its cell.
   */
  format: (value: number) => string
}

export type SortKey = 'rank' | 'user' | 'value'
export type SortDirection = 'asc' | 'desc'

/** The tables that rank people, one for each metric. */
export function metricSections(result: AnalyticsQueryResult | undefined): MetricSection[] {
  // Before there is a result the list is empty, so callers can map over it without a check.
  if (!result) return []
  // Shared by both sections with daily averages. A range of 7 days reads "7.0 days", since
  // formatDecimal keeps its one decimal.
  const average = `Average over ${formatDecimal(result.daysInRange)} days.`
  return [
    {
      id: 'commits',
      title: 'Commits',
      subtitle: 'Total commits in the selected period.',
      rows: result.commitsByVolume,
      valueColumn: 'Commits',
      format: formatCount,
    },
    {
      id: 'commits-daily',
      title: 'Commits per day (avg)',
      subtitle: average,
      rows: result.commitsDailyAverage,
      valueColumn: 'Per day',
      // Two decimals, because commits per day are often small: 0.04 would read "0.0" with one.
      format: value => formatDecimal(value, 2),
    },
    {
      id: 'lines',
      title: 'Lines changed (total)',
      subtitle: 'Added + deleted line counts from synced commit stats.',
      rows: result.linesTotal,
      valueColumn: 'Lines',
      format: formatCount,
    },
    {
      id: 'lines-daily',
      title: 'Lines changed per day (avg)',
      subtitle: average,
      rows: result.linesDailyAverage,
      valueColumn: 'Per day',
      format: value => formatDecimal(value),
    },
    {
      id: 'assigned',
      title: 'Tickets assigned (active in period)',
      subtitle: 'Tickets with an assignee updated during the window.',
      rows: result.ticketsAssigned,
      valueColumn: 'Tickets',
      format: formatCount,
    },
    {
      id: 'completed',
      title: 'Tickets completed (moved to Done)',
      subtitle: 'Status transitions to Done from Jira changelog sync.',
      rows: result.ticketsCompleted,
      valueColumn: 'Completed',
      format: formatCount,
    },
  ]
}

/** The rows must come with the highest value first: that is their descending order by rank. */
export function sortAnalyticsRows(
  rows: readonly AnalyticsUserRow[],
  key: SortKey,
  direction: SortDirection,
): AnalyticsUserRow[] {
  // The copy keeps callers from changing the query result through the returned array; toReversed
  // makes a copy too.
  if (key === 'rank') return direction === 'desc' ? [...rows] : rows.toReversed()
  const ascending = rows.toSorted(
    key === 'user' ? (a, b) => a.displayName.localeCompare(b.displayName) : (a, b) => a.value - b.value,
  )
  // Reversing in place is harmless, as toSorted has just made this array. It also turns ties
  // around: of A 9, B 5, C 5 the ascending order is B, C, A and the descending one A, C, B.
  return direction === 'asc' ? ascending : ascending.reverse()
}
