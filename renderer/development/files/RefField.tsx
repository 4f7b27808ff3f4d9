/*
 * Lets the user choose a ref from a menu of branches, or type one when `branches` is empty, as it
 * also is before the branches have arrived. It keeps no value of its own: both controls show
 * `value` and report through `onChange`.
 */
import { type GitLabBranch, MOST_LISTED_ENTRIES } from '../../../shared/gitlab/gitlabRepositories'
import { Select } from '../../foundation/controls/select/Select'

interface RefFieldProps {
  value: string
  branches: readonly GitLabBranch[]
  onChange: (ref: string) => void
}

/** A branch from the list, or any ref at all where there is no list. */
export function RefField({ value, branches, onChange }: RefFieldProps) {
  // The text field reports every keystroke, so `value` passes through half-typed refs.
  if (branches.length === 0)
    return (
      <input
        className="qm-input files__ref"
        aria-label="Branch or tag"
        placeholder="Branch or tag"
        spellCheck={false}
        value={value}
        onChange={event => onChange(event.target.value)}
      />
    )
  return (
    <Select
      className="files__ref"
      ariaLabel="Branch or tag"
      minMenuWidth={220}
      value={value}
      options={listOptions(branches)}
      onChange={onChange}
    />
  )
}

function listOptions(branches: readonly GitLabBranch[]) {
  const options = branches.map(branch => ({
    value: branch.name,
    label: branch.default ? `${branch.name} (default)` : branch.name,
  }))
  // A list that reaches the limit may have been cut short, so it gets a last row that says so and
  // can't be chosen.
  if (branches.length < MOST_LISTED_ENTRIES) return options
  return [
    ...options,
    { value: '', label: `At most ${MOST_LISTED_ENTRIES} branches are listed.`, disabled: true },
  ]
}
