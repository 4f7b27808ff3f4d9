/*
 * Splits the flat result list into labelled groups for display. Each result is numbered before the
 * split, so the arrow keys keep the flat order whatever order the groups take.
 */
import { type CommandResult, namedFirst } from './commandResults'

export interface CommandResultGroup {
  label: string
  /** Each with its place in the one list that the arrow keys go through. */
  items: { result: CommandResult; index: number }[]
}

/**
 * The default order. A label missing here would drop its results from the display.
 */
const GROUP_LABELS = ['Actions', 'Tickets', 'Docs', 'Views']

export function groupCommandResults(results: readonly CommandResult[]): CommandResultGroup[] {
  const items = results.map((result, index) => ({ result, index }))
  const groups = GROUP_LABELS.map(label => ({
    label,
    items: items.filter(({ result }) => commandResultGroupLabel(result) === label),
  }))
  return namedFirst(
    groups.filter(group => group.items.length > 0),
    group => group.items.map(({ result }) => result),
  )
}

export function commandResultGroupLabel({ kind }: CommandResult): string {
  switch (kind) {
    case 'ticket':
      return 'Tickets'
    case 'doc':
      return 'Docs'
    case 'view':
      return 'Views'
    // Takes in both actions and the question to the assistant.
    default:
      return 'Actions'
  }
}
