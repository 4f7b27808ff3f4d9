/*
 * Draws one labelled choice of interval, saves it as soon as it is picked, and shows a failed save
 * as the field's error.
 */
import { Field } from '../../foundation/components/Field'
import { Select } from '../../foundation/controls/select/Select'
import { useAttempt } from '../../foundation/useAttempt'

interface AutoSyncIntervalFieldProps {
  label: string
  seconds: number
  onChange: (seconds: number) => Promise<void>
}

/**
 * The values are seconds as text, to match `String(seconds)`: 300 selects '300', and picking that
 * option sends the number 300 back. A value such as 120 matches no option.
 */
const INTERVALS = [
  { value: '0', label: 'Off' },
  { value: '60', label: 'Every 1 minute' },
  { value: '300', label: 'Every 5 minutes' },
  { value: '900', label: 'Every 15 minutes' },
  { value: '3600', label: 'Every hour' },
]

export function AutoSyncIntervalField({ label, seconds, onChange }: AutoSyncIntervalFieldProps) {
  const { failure, attempt } = useAttempt()
  return (
    <Field label={label} error={failure}>
      <Select
        value={String(seconds)}
        options={INTERVALS}
        onChange={chosen => attempt(() => onChange(Number(chosen)), 'Unable to save the interval.')}
      />
    </Field>
  )
}
