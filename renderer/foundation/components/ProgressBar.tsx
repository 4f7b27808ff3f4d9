interface ProgressBarProps {
  /** Its accessible name. */
  label: string
  /** From 0 to 100. */
  percent: number
}

export function ProgressBar({ label, percent }: ProgressBarProps) {
  return (
    <div
      className="qm-progress"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
    >
      <div className="qm-progress__fill" style={{ width: `${percent}%` }} />
    </div>
  )
}
