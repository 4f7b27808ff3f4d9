import type { CommandResult } from './commandResults'

export interface CommandResultGroup {
  label: string
  /** Each with its place in the one list that the arrow keys go through. */
  items: { result: CommandResult; index: number }[]
}

const GROUP_LABELS = ['Actions', 'Tickets', 'Docs', 'Views']

/** What is called as was typed comes with its group before the others. */
export function groupCommandResults(results: readonly CommandResult[]): CommandResultGroup[] {
  const items = results.map((result, index) => ({ result, index }))
  return GROUP_LABELS.map(label => ({
    label,
    items: items.filter(({ result }) => commandResultGroupLabel(result) === label),
  }))
    .filter(group => group.items.length > 0)
    .sort((one, other) => holdsNamed(other) - holdsNamed(one))
}

function holdsNamed({ items }: CommandResultGroup): number {
  return Number(items.some(({ result }) => result.isNamed))
}

export function commandResultGroupLabel({ kind }: CommandResult): string {
  switch (kind) {
    case 'ticket':
      return 'Tickets'
    case 'doc':
      return 'Docs'
    case 'view':
      return 'Views'
    default:
      return 'Actions'
  }
}
