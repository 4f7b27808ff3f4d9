import { DAY_MS } from '../../../shared/dayMs'
import { listStatusEntries, readMoveRows } from '../../store/insights/analyticsRows'

/** What is usual for the tickets of a connection. */
export interface DwellBaselines {
  /** How many moves of tickets all this is worked out from. */
  eventCount: number
  /** By a status's name: the days that three of four tickets didn't exceed in it. */
  p75Days: Map<string, number>
  /** By ticket id. */
  lastMoveAt: Map<string, string>
}

const SHARE = 0.75

export async function computeDwellBaselines(connectionId: string, now: Date): Promise<DwellBaselines> {
  const statuses = listStatusEntries(connectionId)
  /** By ticket id: the status that the moves read so far have brought the ticket to. */
  const stays = new Map<string, { statusId: string; since: string }>()
  /** By a status's name: how many days each ticket stayed in it. */
  const dwells = new Map<string, number[]>()
  let eventCount = 0
  const allTime = { since: '', until: now.toISOString() }
  await readMoveRows(connectionId, allTime, ({ at, ticketId, toStatusId }) => {
    eventCount += 1
    const stay = stays.get(ticketId)
    stays.set(ticketId, { statusId: toStatusId, since: at })
    const name = stay && statuses.get(stay.statusId)?.name
    if (!name) return
    const days = (Date.parse(at) - Date.parse(stay.since)) / DAY_MS
    if (!(days > 0)) return
    const known = dwells.get(name)
    if (known) known.push(days)
    else dwells.set(name, [days])
  })
  return {
    eventCount,
    p75Days: new Map([...dwells].map(([name, days]) => [name, percentile(days, SHARE)!])),
    lastMoveAt: new Map([...stays].map(([ticketId, { since }]) => [ticketId, since])),
  }
}

/** The value that this fraction of the values doesn't exceed; nothing for an empty list. */
export function percentile(values: readonly number[], fraction: number): number | undefined {
  const sorted = Float64Array.from(values).sort()
  return sorted[Math.min(Math.max(Math.ceil(fraction * sorted.length), 1), sorted.length) - 1]
}
