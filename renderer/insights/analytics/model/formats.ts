import { round } from '../../../../shared/insights/round'
import type { Trend } from '../../../../shared/insights/trend'

/** Whole numbers as they are, without grouping; others with one decimal. */
export function formatCount(value: number): string {
  return Number.isInteger(value) ? String(value) : formatDecimal(value)
}

/** Rounds halves up, as the back end does in its texts about the same figures. */
export function formatDecimal(value: number, decimals = 1): string {
  return round(value, decimals).toFixed(decimals)
}

/** Only what deserves a look has a tone. */
export const trendTones: Partial<Record<Trend, string>> = { down: 'warn' }
export const forecastTones: Record<string, string | undefined> = { watch: 'warn', at_risk: 'bad' }
export const severityTones: Record<string, string | undefined> = { high: 'bad', medium: 'warn' }
