import type { AnalyticsRealityGap } from '../../shared/insights/analytics'

type Severity = AnalyticsRealityGap['severity']

const ORDER: readonly Severity[] = ['high', 'medium', 'low']

/** Sorts by severity, the gravest first. Items of the same severity keep their order. */
export function gravestFirst<Item>(items: readonly Item[], severityOf: (item: Item) => Severity): Item[] {
  return items.toSorted((a, b) => ORDER.indexOf(severityOf(a)) - ORDER.indexOf(severityOf(b)))
}
