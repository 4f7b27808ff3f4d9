/*
 * Defines a standup run with its attendance, and the requests that create, complete and list runs.
 * Creating and completing both reply with the whole run, and listing replies with an array of the
 * same shape, so a caller can handle the replies alike.
 */
import { z } from 'zod'
import { checked, request } from '../request'

export const attendanceEntrySchema = z.object({
  memberId: z.string(),
  displayName: z.string().min(1),
  present: z.boolean(),
  sortOrder: z.int().min(0),
})
export type AttendanceEntry = z.output<typeof attendanceEntrySchema>

export const standupRunSchema = z.object({
  id: z.string(),
  teamId: z.string(),
  runDate: z.string(),
  startedAt: z.string(),
  completedAt: z.string().optional(),
  attendance: attendanceEntrySchema.array(),
  createdAt: z.string(),
  updatedAt: z.string(),
})
export type StandupRun = z.output<typeof standupRunSchema>

export const standupRunCreateInputSchema = z.object({
  teamId: z.string(),
  /** Today, where the back end runs, when absent. */
  runDate: z
    .string()
    .regex(/^\d{4}-\d{2}-\d{2}$/, 'runDate must be an ISO date (YYYY-MM-DD)')
    .optional(),
  attendance: attendanceEntrySchema.array(),
})
export type StandupRunCreateInput = z.output<typeof standupRunCreateInputSchema>

/**
 * Attendance may be left out here, though creation requires it. An empty array passes too and
 * stays different from an absent one, so "nobody listed" can be told from "not sent".
 */
export const standupRunCompleteInputSchema = z.object({
  id: z.string(),
  attendance: attendanceEntrySchema.array().optional(),
})
export type StandupRunCompleteInput = z.output<typeof standupRunCompleteInputSchema>

/**
 * A limit outside 1 to 200 is refused, not cut down to fit, and one left out stays undefined.
 */
export const standupRunsListInputSchema = z.object({
  teamId: z.string(),
  limit: z.int().min(1).max(200).optional(),
})

export const standupRunRequests = {
  standupRunCreate: checked(
    request('standupRuns:create', 'createStandupRun', standupRunCreateInputSchema, standupRunSchema),
  ),
  standupRunComplete: checked(
    request('standupRuns:complete', 'completeStandupRun', standupRunCompleteInputSchema, standupRunSchema),
  ),
  standupRunsList: request(
    'standupRuns:list',
    'listStandupRuns',
    standupRunsListInputSchema,
    standupRunSchema.array(),
    (teamId: string, limit?: number) => ({ teamId, limit }),
  ),
}
