import './meter.css'

interface MeterProps {
  value: number
  /** The highest value among the bars that stand together: its bar has the full length. */
  most: number
  /** The shortest length in percent, so that a small value still shows as a bar. */
  least?: number
  /** Tells what the bar's length means. */
  tooltip?: string
}

/** A bar for a figure that stands beside it. It has no tone, since a long one is neither good nor bad. */
export function Meter({ value, most, least = 4, tooltip }: MeterProps) {
  return (
    <span className="meter" aria-hidden data-tooltip={tooltip}>
      <i style={{ width: `${Math.max(least, (value / Math.max(1, most)) * 100)}%` }} />
    </span>
  )
}
