/** Where something is written: on a ticket, in a brainstorm, on a team, or else on what is to become a ticket. */
export interface UnsavedPlace {
  workspaceId?: string
  ticket?: { id: string; key: string }
  brainstormId?: string
  /** The Jira space that the team is for. */
  teamSpaceId?: string
}

/** Something that is lost when the window closes. */
export interface Unsaved {
  /** What a sentence calls it, such as "changes to QM-17". */
  name: string
  /** What was typed, for somebody who has to take it elsewhere. */
  text?: string
  /** It is on its way to be saved. */
  isSaving?: boolean
  /**
   * Where somebody can go on with it. What ends by itself, such as a standup that is being saved, has no such place.
   */
  place?: UnsavedPlace
}

let all: ReadonlyMap<string, Unsaved> = new Map()
const listeners = new Set<() => void>()

/** Whoever holds something that isn't saved yet says so here, and takes it back once it is. */
export function tellUnsaved(key: string, unsaved?: Unsaved): void {
  if (!unsaved && !all.has(key)) return
  const next = new Map(all)
  if (unsaved) next.set(key, unsaved)
  else next.delete(key)
  all = next
  for (const listener of listeners) listener()
}

/** All that is unsaved, by the keys under which it was told. */
export function readUnsaved(): ReadonlyMap<string, Unsaved> {
  return all
}

export function followUnsaved(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
