/*
 * Sets a number against an earlier one, as a direction alone or with both numbers and their
 * difference.
 */
import type { AnalyticsDeltaMetric } from '../../shared/insights/analytics'
import type { Trend } from '../../shared/insights/trend'

export function trendOf(current: number, previous: number): Trend {
  if (current === previous) return 'flat'
  return current > previous ? 'up' : 'down'
}

/**
 * The difference keeps its sign: 3 after 5 gives -2 and `down`.
 */
export function deltaMetric(current: number, previous: number): AnalyticsDeltaMetric {
  return { current, previous, delta: current - previous, trend: trendOf(current, previous) }
}
