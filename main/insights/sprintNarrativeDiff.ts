/*
 * Turns the metrics of two sprints into up to three sentences, on velocity, carry-over and scope,
 * in that order. Each comparison returns undefined when it has nothing to tell, and those gaps are
 * filtered out at the end, so `lines` may be empty even with a previous sprint.
 */
import type { SprintNarrative } from '../../shared/insights/insights'

type Sections = SprintNarrative['sections']

/** What changed since the sprint before, in sentences. */
export function buildSprintNarrativeDiff(current: Sections, previous?: Sections): SprintNarrative['diff'] {
  if (!previous) return { lines: [] }
  const { name } = previous.sprint
  const [now, before] = [current.metrics, previous.metrics]
  const lines = [
    compareVelocity(now.completed, before.completed, name),
    compareCarryOver(now.carryOver, before.carryOver, name),
    compareScope(now.addedAfterStart, before.addedAfterStart),
  ]
  return { previousSprintName: name, lines: lines.filter(line => typeof line === 'string') }
}

function compareVelocity(now: number, before: number, name: string): string | undefined {
  // A percentage of zero doesn't exist: 5 after 0 would give Infinity, and 0 after 0 NaN.
  if (!before) return undefined
  const delta = ((now - before) / before) * 100
  // Tested before rounding, so 0.5% is flat rather than "up 1%".
  if (Math.abs(delta) < 1) return `Velocity flat vs ${name} (${now} completed).`
  const direction = delta < 0 ? 'down' : 'up'
  return `Velocity ${direction} ${Math.abs(Math.round(delta))}% vs ${name} (${now} vs ${before} completed).`
}

function compareCarryOver(now: number, before: number, name: string): string | undefined {
  if (now === before) return undefined
  const difference = Math.abs(now - before)
  const direction = now > before ? 'up' : 'down'
  return `Carry-over ${direction} ${difference} ${tickets(difference)} vs ${name} (${now} vs ${before}).`
}

/**
 * The noun follows the current count, not the difference: 1 after 3 reads "1 ticket".
 */
function compareScope(now: number, before: number): string | undefined {
  if (now === before) return undefined
  const direction = now > before ? 'up' : 'down'
  return `Scope creep ${direction}: ${now} ${tickets(now)} added after start vs ${before}.`
}

function tickets(count: number): string {
  return count === 1 ? 'ticket' : 'tickets'
}
