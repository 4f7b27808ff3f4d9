/*
 * Records the stand-ups of a team: a run is inserted when it starts and updated when it completes,
 * with its attendance kept as JSON text in the same row. Both writes read the row back, so callers
 * get what the table holds. Reading parses the attendance entry by entry against the shared
 * schema.
 */
import { randomUUID } from 'node:crypto'
import {
  type AttendanceEntry,
  attendanceEntrySchema,
  type StandupRun,
  type StandupRunCompleteInput,
  type StandupRunCreateInput,
} from '../../../shared/standups/standupRuns'
import { statement } from '../database'
import { getTeam } from '../teams/teams'
import { withoutNulls } from '../withoutNulls'

const SELECT_RUNS = `
  SELECT id, team_id AS teamId, run_date AS runDate, started_at AS startedAt, completed_at AS completedAt,
         attendance_json AS attendance, created_at AS createdAt, updated_at AS updatedAt
  FROM standup_runs`

/** Latest start first. */
export function listStandupRuns(teamId: string, limit = 60): StandupRun[] {
  return statement<RunRow>(`${SELECT_RUNS} WHERE team_id = ? ORDER BY started_at DESC LIMIT ?`)
    .all(teamId, limit)
    .map(rowToRun)
}

export function getStandupRun(runId: string): StandupRun | undefined {
  const row = statement<RunRow>(`${SELECT_RUNS} WHERE id = ?`).get(runId)
  return row && rowToRun(row)
}

const INSERT_RUN = `
  INSERT INTO standup_runs (id, team_id, run_date, started_at, attendance_json, created_at, updated_at)
  VALUES (@id, @teamId, @runDate, @now, @attendance, @now, @now)`

export function createStandupRun(
  { teamId, runDate, attendance }: StandupRunCreateInput,
  now: Date,
): StandupRun {
  if (!getTeam(teamId)) throw new Error('Team not found.')
  const id = randomUUID()
  statement(INSERT_RUN).run({
    id,
    teamId,
    runDate: runDate ?? localIsoDate(now),
    now: now.toISOString(),
    attendance: JSON.stringify(attendance),
  })
  return getStandupRun(id)!
}

/**
 * Null attendance keeps the stored list, whereas an empty list is written as "[]" and replaces it.
 * Completing a run again moves its completion time.
 */
const COMPLETE_RUN = `
  UPDATE standup_runs
  SET completed_at = @now, updated_at = @now, attendance_json = COALESCE(@attendance, attendance_json)
  WHERE id = @id`

export function completeStandupRun({ id, attendance }: StandupRunCompleteInput, now: Date): StandupRun {
  statement(COMPLETE_RUN).run({
    id,
    now: now.toISOString(),
    attendance: attendance ? JSON.stringify(attendance) : null,
  })
  // An update of an unknown id changes no row and raises no error, so reading the run back is what
  // reveals that it is missing.
  const run = getStandupRun(id)
  if (!run) throw new Error('Standup run not found.')
  return run
}

/** The day on the user's calendar, which near midnight isn't the one in UTC. */
function localIsoDate(time: Date): string {
  // Months count from 0 in JavaScript: 5 March gives 2 + 1 and 5, padded to "03" and "05".
  const [month, day] = [time.getMonth() + 1, time.getDate()].map(part => String(part).padStart(2, '0'))
  return `${time.getFullYear()}-${month}-${day}`
}

type RunRow = Omit<StandupRun, 'attendance'> & { attendance: string }

function rowToRun(row: RunRow): StandupRun {
  return { ...withoutNulls(row), attendance: parseAttendance(row.attendance) }
}

function parseAttendance(text: string): AttendanceEntry[] {
  const stored: unknown = JSON.parse(text)
  if (!Array.isArray(stored)) return []
  // An entry that fails the schema has no data and is dropped, while the others stay. Text that
  // isn't JSON throws earlier, at the parse.
  return stored.flatMap(entry => attendanceEntrySchema.safeParse(entry).data ?? [])
}
