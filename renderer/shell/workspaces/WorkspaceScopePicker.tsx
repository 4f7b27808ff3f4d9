import { useId, useLayoutEffect } from 'react'
import { Dialog } from '../../foundation/components/Dialog'
import { Field } from '../../foundation/components/Field'
import { Select } from '../../foundation/controls/select/Select'
import type { SpaceOption } from '../../model/spaces'

interface WorkspaceScopePickerProps {
  title: string
  label: string
  value?: string
  options: readonly SpaceOption[]
  placeholder: string
  onClose: () => void
  onSelect: (value: string) => void
}

/** Which of the workspace's spaces the views show. */
export function WorkspaceScopePicker({
  title,
  label,
  value,
  options,
  placeholder,
  onClose,
  onSelect,
}: WorkspaceScopePickerProps) {
  const selectId = useId()
  // The keyboard begins at the choice, since there is nothing else to do in this dialog.
  useLayoutEffect(() => document.getElementById(selectId)?.focus(), [selectId])
  return (
    <Dialog label="Workspace scope" title={title} onClose={onClose}>
      <div className="qm-dialog__body">
        <Field label={label}>
          <Select
            id={selectId}
            value={value}
            options={options}
            placeholder={placeholder}
            minMenuWidth={320}
            onChange={onSelect}
          />
        </Field>
      </div>
    </Dialog>
  )
}
