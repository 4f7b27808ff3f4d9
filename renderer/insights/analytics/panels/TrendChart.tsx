import { type PointerEvent, useState } from 'react'
import type { AnalyticsTrendPoint } from '../../../../shared/analytics'
import { formatCount } from '../model/formats'
import { formatTrendDay, listTrendDays } from '../model/trendDays'
import { AnalyticsPanel } from './AnalyticsPanel'

interface TrendChartProps {
  title: string
  points: readonly AnalyticsTrendPoint[]
  /** The window, as times. */
  since: string
  until: string
}

/** A bar a day, at its place in the window. The day under the pointer, or reached by arrow keys, tells its value. */
export function TrendChart({ title, points, since, until }: TrendChartProps) {
  const [picked, setPicked] = useState<number>()
  const days = listTrendDays(points, since, until)
  const most = Math.max(1, ...days.map(({ value }) => value))
  const shown = picked === undefined ? undefined : days[picked]
  const describe = (day: AnalyticsTrendPoint) => `${formatTrendDay(day)}: ${formatCount(day.value)}`

  function pickDay({ currentTarget, clientX }: PointerEvent) {
    const { left, width } = currentTarget.getBoundingClientRect()
    const place = Math.floor(((clientX - left) / width) * days.length)
    setPicked(Math.min(Math.max(place, 0), days.length - 1))
  }

  return (
    <AnalyticsPanel
      title={title}
      subtitle="Per-day counts across the selected window."
      empty={points.length === 0 && 'No data in this period.'}
    >
      <div className="trend-chart">
        <span className="trend-chart__most number">{formatCount(most)}</span>
        <div
          className="trend-chart__plot"
          onPointerMove={pickDay}
          onPointerLeave={() => setPicked(undefined)}
        >
          <input
            type="range"
            className="unseen"
            aria-label={`${title} per-day trend`}
            aria-valuetext={describe(shown ?? days.at(-1)!)}
            max={days.length - 1}
            value={picked ?? days.length - 1}
            onFocus={() => setPicked(days.length - 1)}
            onBlur={() => setPicked(undefined)}
            onChange={event => setPicked(Number(event.target.value))}
          />
          {days.map(({ date, value }, place) => (
            <span key={date} className="trend-chart__day" data-picked={place === picked || undefined}>
              {value > 0 && <i style={{ height: `${Math.max(3, (value / most) * 100)}%` }} />}
            </span>
          ))}
          {shown && (
            <span
              className="trend-chart__value"
              style={{ '--place': (picked! + 0.5) / days.length } as object}
              aria-hidden
            >
              {describe(shown)}
            </span>
          )}
        </div>
        <p className="trend-chart__ends">
          <span>{formatTrendDay(days[0]!)}</span>
          <span>{formatTrendDay(days.at(-1)!)}</span>
        </p>
      </div>
    </AnalyticsPanel>
  )
}
