import { readUnsaved } from '../../foundation/unsaved'
import type { AppState } from '../state/appState'
import { nameElsewhere } from '../state/derive'

interface UnsavedNamesProps {
  keys: readonly string[]
  state: AppState
  onOpen: (key: string) => void
}

/** The end of a sentence, in which each name leads to where it was written. */
export function UnsavedNames({ keys, state, onOpen }: UnsavedNamesProps) {
  const names = keys.map(key => {
    const { name, place } = readUnsaved().get(key)!
    if (!place) return name
    const workspace = nameElsewhere(state, place.workspaceId)
    return (
      <button key={key} type="button" onClick={() => onOpen(key)}>
        {workspace ? `${name} in ${workspace}` : name}
      </button>
    )
  })
  // A list of texts is all that can be formatted, so each name is stood in for by its place among them.
  const places = new Intl.ListFormat('en').formatToParts(keys.map((_, place) => String(place)))
  return [' ', ...places.map(({ type, value }) => (type === 'element' ? names[Number(value)] : value)), '.']
}
