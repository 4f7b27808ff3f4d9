/*
 * Offers the loaded models in a searchable menu and reports the chosen id. The menu shows full
 * labels, the closed control a shortened one.
 */
import { useMemo } from 'react'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import type { Models } from './useModels'

interface ModelPickerProps extends Models {
  onChoose: (modelId: string) => void
}

export function ModelPicker({ models, loading, modelId, onChoose }: ModelPickerProps) {
  const options = useMemo(
    () =>
      models.map(({ id, displayName, supportsTools }) => ({
        value: id,
        label: supportsTools ? displayName : `${displayName} (no tool support)`,
      })),
    [models],
  )
  // Undefined while the list lacks `modelId`, and then no display label is passed.
  const chosen = options.find(({ value }) => value === modelId)
  return (
    <SearchableSelect
      ariaLabel="Model"
      variant="inline"
      menuPlacement="top"
      minMenuWidth={240}
      searchPlaceholder="Filter models…"
      placeholder={loading ? 'Loading…' : 'Model'}
      value={modelId}
      displayLabel={chosen && shortModelLabel(chosen.label)}
      options={options}
      disabled={loading || models.length === 0}
      onChange={onChoose}
    />
  )
}

/** The model's name without its maker's, cut where it is still long. */
export function shortModelLabel(label: string): string {
  // The first colon wins over a slash, and neither of these cuts limits the length: “Maker: Name”
  // gives “Name”, “a/b/c” gives “c”.
  if (label.includes(':')) return label.slice(label.indexOf(':') + 1).trim()
  if (label.includes('/')) return label.slice(label.lastIndexOf('/') + 1)
  // 22 characters stay whole, and 23 become 20 and an ellipsis. The note on missing tool support
  // counts too.
  return label.length > 22 ? `${label.slice(0, 20)}…` : label
}
