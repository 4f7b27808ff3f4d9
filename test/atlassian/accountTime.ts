import { DAY_MS } from '../../shared/dayMs'

const MINUTE = 60_000

const formatters = new Map<string, Intl.DateTimeFormat>()
const wholeDays = new Map<string, number>()

function readOffset(zone: string, time: number): number {
  let formatter = formatters.get(zone)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat('en-US', { timeZone: zone, timeZoneName: 'longOffset' })
    formatters.set(zone, formatter)
  }
  const [, sign, hours, minutes] = /GMT([+-])(\d+):(\d+)/.exec(formatter.format(time)) ?? []
  return sign ? (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) : 0
}

/** Minutes that a zone is ahead of UTC. Asking the runtime is slow, so days without a change are remembered. */
function zoneOffset(zone: string, time: number): number {
  const day = Math.floor(time / DAY_MS)
  const key = `${zone} ${day}`
  const known = wholeDays.get(key)
  if (known !== undefined) return known
  const first = readOffset(zone, day * DAY_MS)
  if (first !== readOffset(zone, (day + 1) * DAY_MS)) return readOffset(zone, time)
  wholeDays.set(key, first)
  return first
}

/** "2026-03-01T12:00:00.000+0100", as Jira writes a time for an account in that zone. */
export function accountTime(utc: string, zone: string, colon = ''): string {
  const time = Date.parse(utc)
  const offset = zoneOffset(zone, time)
  const local = new Date(time + offset * MINUTE).toISOString().slice(0, -1)
  const ahead = Math.abs(offset)
  const digits = (value: number) => String(value).padStart(2, '0')
  return `${local}${offset < 0 ? '-' : '+'}${digits(Math.floor(ahead / 60))}${colon}${digits(ahead % 60)}`
}

/** The instant at which the clocks of a zone show a time, given as if it were UTC. */
export function instantOf(wallClock: number, zone: string): number {
  const near = wallClock - zoneOffset(zone, wallClock) * MINUTE
  return wallClock - zoneOffset(zone, near) * MINUTE
}

/** What the clocks of a zone show at an instant, as if it were UTC. */
export function wallClockOf(instant: number, zone: string): number {
  return instant + zoneOffset(zone, instant) * MINUTE
}
