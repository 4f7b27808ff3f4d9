import { normalizeToolName } from '../../foundation/text/normalizeToolName'

/** The tools of an answer in the order of their first use, each with how often it was used. */
export function formatToolCallsUsed(names: readonly string[]): string {
  const counts = new Map<string, number>()
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1)
  return [...counts]
    .map(([name, count]) => `${normalizeToolName(name)}${count > 1 ? ` ×${count}` : ''}`)
    .join(' · ')
}
