import type { ReactNode } from 'react'

interface FieldProps {
  label: ReactNode
  note?: ReactNode
  error?: ReactNode
  /** One control. The label names it and takes clicks for it. */
  children: ReactNode
}

export function Field({ label, note, error, children }: FieldProps) {
  return (
    <div className="qm-field">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is handed in */}
      <label className="qm-field__box">
        <span className="qm-field__label">{label}</span>
        {children}
      </label>
      {note && <p className="qm-field__note">{note}</p>}
      {error && (
        <p className="qm-field__error" role="alert">
          {error}
        </p>
      )}
    </div>
  )
}
