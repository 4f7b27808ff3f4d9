/*
 * Turns a JQL date, period or time function into an instant. Periods count from `now`, while dates
 * and calendar edges are worked out on the account's clocks and then converted with instantOf.
 * What fits none of these forms is refused with status 400.
 */
import { instantOf, wallClockOf } from '../accountTime'
import { jiraRefusal } from '../refusal'
import type { JqlValue } from './parseJql'

const MINUTE = 60_000
/**
 * In minutes.
 */
const UNITS: Record<string, number> = { m: 1, h: 60, d: 1440, w: 10_080 }
const SPAN = /^([+-]?\d+)([mhdw])$/
const DATE = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?: (\d{1,2}):(\d{2}))?$/

function span(text: string): number | undefined {
  const [, count, unit = ''] = SPAN.exec(text) ?? []
  // "-5d" gives -5 * 1440 * 60,000, which is -432,000,000 milliseconds.
  return count === undefined ? undefined : Number(count) * (UNITS[unit] ?? 0) * MINUTE
}

/** "startOfDay()", "endOfMonth(-1)", "startOfWeek(2d)" and the like, on the clocks of the account. */
function edge(name: string, shift: string, now: number, zone: string): number | undefined {
  const [, side, period] = /^(start|end)of(day|week|month|year)$/.exec(name) ?? []
  // The end of a period is the start of the next, so "endOfMonth(-1)" has 1 - 1 = 0 steps and
  // gives the start of this month. A shift with a unit, such as "2d", adds no steps and is added
  // at the end instead.
  const steps = (side === 'end' ? 1 : 0) + (/^[+-]?\d+$/.test(shift) ? Number(shift) : 0)
  // The account's wall clock is handled as if it were UTC, so the machine's own zone plays no
  // part.
  const clock = new Date(wallClockOf(now, zone))
  clock.setUTCHours(0, 0, 0, 0)
  // Weeks start on Sunday: on a Wednesday 3 days are taken off. Months go straight to day 1, as
  // the 31st could spill over into the month after.
  if (period === 'day') clock.setUTCDate(clock.getUTCDate() + steps)
  else if (period === 'week') clock.setUTCDate(clock.getUTCDate() - clock.getUTCDay() + 7 * steps)
  else if (period === 'month') clock.setUTCMonth(clock.getUTCMonth() + steps, 1)
  else if (period === 'year') clock.setUTCFullYear(clock.getUTCFullYear() + steps, 0, 1)
  else return undefined
  return instantOf(clock.getTime() + (span(shift) ?? 0), zone)
}

/**
 * The instant that a query means by a time, as UTC text. Jira reads dates on the clocks of the account that
 * asks, and to the minute.
 */
export function jqlTime(value: JqlValue, now: number, zone: string): string {
  let time: number | undefined
  if ('call' in value) {
    time = value.call === 'now' ? now : edge(value.call, value.args[0] ?? '', now, zone)
    if (time === undefined) throw jiraRefusal(400, `Unable to find JQL function '${value.call}()'.`)
  } else {
    const shift = span(value.text)
    const date = DATE.exec(value.text)
    if (shift !== undefined) time = now + shift
    else if (date) {
      // A date without a time means midnight for the account.
      const [, year, month, day, hour = '0', minute = '0'] = date
      time = instantOf(
        Date.UTC(Number(year), Number(month) - 1, Number(day), Number(hour), Number(minute)),
        zone,
      )
    }
  }
  if (time === undefined || Number.isNaN(time)) {
    const text = 'text' in value ? value.text : value.call
    const formats =
      "'yyyy/MM/dd HH:mm', 'yyyy-MM-dd HH:mm', 'yyyy/MM/dd', 'yyyy-MM-dd', or a period format e.g. '-5d', '4w 2d'"
    throw jiraRefusal(400, `Date value '${text}' is invalid. Valid formats include: ${formats}.`)
  }
  // Callers compare this as text, so its format has to stay that of the issues' times.
  return new Date(time).toISOString()
}
