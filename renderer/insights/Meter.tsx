import './meter.css'

interface MeterProps {
  value: number
  /** The highest value beside it. */
  most: number
  /** In percent: a short bar is still a bar. */
  least?: number
  /** What its length means. */
  tooltip?: string
}

/** A bar without a tone: a long one is neither good nor bad. The figure stands beside it. */
export function Meter({ value, most, least = 4, tooltip }: MeterProps) {
  return (
    <span className="meter" aria-hidden data-tooltip={tooltip}>
      <i style={{ width: `${Math.max(least, (value / Math.max(1, most)) * 100)}%` }} />
    </span>
  )
}
