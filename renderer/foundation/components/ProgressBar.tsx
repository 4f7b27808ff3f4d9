interface ProgressBarProps {
  /** The bar's accessible name. */
  label: string
  /** From 0 to 100; without one the bar only moves. */
  percent?: number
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
      <div
        className={
          percent === undefined ? 'qm-progress__fill qm-progress__fill--moving' : 'qm-progress__fill'
        }
        style={{ width: percent === undefined ? undefined : `${percent}%` }}
      />
    </div>
  )
}
