/*
 * Draws daily values as bars and lets the reader pick a day. Everything is placed by a day's
 * number within the window, which trendDays translates to and from dates. Pointer and keyboard
 * write to the same `picked` state: the pointer by its position, the keys through an unseen range
 * input that covers the same numbers. Focus picks the last day; leaving with the pointer or the
 * focus clears the choice.
 */
import './trendChart.css'
import { type CSSProperties, type PointerEvent, useState } from 'react'
import type { AnalyticsTrendPoint } from '../../../../shared/insights/analytics'
import { formatCount } from '../model/formats'
import { formatTrendDay, trendDays } from '../model/trendDays'
import { AnalyticsPanel } from './AnalyticsPanel'

interface TrendChartProps {
  title: string
  points: readonly AnalyticsTrendPoint[]
  /** The times at which the window begins and ends. */
  since: string
  until: string
}

/** One bar for each day of the window. The day under the pointer, or the one that arrow keys reach, shows its value. */
export function TrendChart({ title, points, since, until }: TrendChartProps) {
  // Undefined means that no day is picked. Place 0 is a real day, so test for undefined and not
  // for a falsy value.
  const [picked, setPicked] = useState<number>()
  const days = trendDays(points, since, until)
  // Places run from 0 to this one. A window that ends two and a half days after the start of its
  // first day has 3 days, so the last place is 2.
  const last = days.count - 1
  // At least 1, so that a window of zeros does not divide by zero when the heights are worked out.
  const most = Math.max(1, ...points.map(({ value }) => value))
  // Works for days without a point too: trendDays gives them the value 0. Such days have no bar
  // but can still be picked.
  const describe = (place: number) => {
    const day = days.at(place)
    return `${formatTrendDay(day)}: ${formatCount(day.value)}`
  }

  function pickDay({ currentTarget, clientX }: PointerEvent) {
    const { left, width } = currentTarget.getBoundingClientRect()
    // The share of the width is turned into a day. In a plot 300 wide with 30 days, 45 from the
    // left gives 4.5 and so place 4.
    const place = Math.floor(((clientX - left) / width) * days.count)
    // At the right edge the share is 1, which would give place 30 of 0 to 29; the limits keep it
    // on a real day.
    setPicked(Math.min(Math.max(place, 0), last))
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
          style={{ '--days': days.count } as CSSProperties}
          onPointerMove={pickDay}
          onPointerLeave={() => setPicked(undefined)}
        >
          <input
            type="range"
            className="unseen"
            aria-label={`${title} per-day trend`}
            aria-valuetext={describe(picked ?? last)}
            max={last}
            value={picked ?? last}
            onFocus={() => setPicked(last)}
            onBlur={() => setPicked(undefined)}
            onChange={event => setPicked(Number(event.target.value))}
          />
          {picked !== undefined && (
            <>
              <span className="trend-chart__day" style={at(picked)} />
              <span className="trend-chart__value" style={at(picked)} aria-hidden>
                {describe(picked)}
              </span>
            </>
          )}
          {points.map(point => {
            // The height is a share of the highest value, but no less than 3%, so that small days
            // stay visible: with a maximum of 200, a value of 50 gives 25%, and a value of 1 gives
            // 3% in place of 0.5%.
            const place = days.placeOf(point)
            return (
              <span
                key={point.date}
                className="trend-chart__bar"
                data-picked={place === picked || undefined}
                style={at(place)}
              >
                <i style={{ height: `${Math.max(3, (point.value / most) * 100)}%` }} />
              </span>
            )
          })}
        </div>
        <p className="trend-chart__ends">
          <span>{formatTrendDay(days.at(0))}</span>
          <span>{formatTrendDay(days.at(last))}</span>
        </p>
      </div>
    </AnalyticsPanel>
  )
}

/**
 * Hands the place to the stylesheet as a custom property, so that bar, marker and label of a day
 * are positioned from the same number. The cast is needed because CSSProperties does not know
 * custom properties.
 */
function at(place: number): CSSProperties {
  return { '--place': place } as CSSProperties
}
