/*
 * Names the long tasks and shapes the progress that is pushed about them. `buildLongTaskProgress`
 * turns plain counts into a full snapshot that fits the schema of the pushed event.
 */
import { z } from 'zod'
import { pushedEvent } from '../request'

/** Each long task is named after the channel that starts it. */
export const longTaskIds = {
  commitLineStats: 'analytics:backfillCommitStats',
  repairCommits: 'gitlab:repairIncompleteCommits',
  semanticIndex: 'embeddings:backfill',
} as const
export type LongTaskId = (typeof longTaskIds)[keyof typeof longTaskIds]

/**
 * The record type demands a title for each id, so a new task without one does not compile.
 */
export const longTaskTitles: Record<LongTaskId, string> = {
  'analytics:backfillCommitStats': 'Commit line stats',
  'gitlab:repairIncompleteCommits': 'Repair commits',
  'embeddings:backfill': 'Semantic index',
}

/** One snapshot of a task's progress. It replaces the task's earlier one. */
export const longTaskProgressSchema = z.object({
  taskId: z.string(),
  title: z.string(),
  message: z.string(),
  phase: z.enum(['running', 'complete', 'cancelled', 'error']).default('running'),
  current: z.int().min(0),
  total: z.int().min(0),
  percent: z.number().min(0).max(100),
  detail: z.string().optional(),
})
export type LongTaskProgress = z.output<typeof longTaskProgressSchema>

/**
 * A total of zero counts as finished, which also avoids dividing by zero. 1 of 3 gives 33 and 5 of
 * 4 is held at 100. 199 of 200 rounds to 100 as well, so `phase`, not the percentage, tells
 * whether a task is complete.
 */
export function computeLongTaskPercent(current: number, total: number): number {
  return total <= 0 ? 100 : Math.min(100, Math.round((current / total) * 100))
}

/**
 * The type bars a percentage from the input, so it follows from the counts. The default phase is
 * repeated because nothing is parsed here.
 */
export function buildLongTaskProgress({
  phase = 'running',
  ...snapshot
}: Omit<z.input<typeof longTaskProgressSchema>, 'percent'>): LongTaskProgress {
  return { ...snapshot, phase, percent: computeLongTaskPercent(snapshot.current, snapshot.total) }
}

export const longTaskEvents = {
  longTaskProgress: pushedEvent('longTask:progress', 'onLongTaskProgress', longTaskProgressSchema),
}
