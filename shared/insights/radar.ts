import { z } from 'zod'
import { noInput } from '../noInput'
import { noReply } from '../noReply'
import { request } from '../request'

export const riskFlagKindSchema = z.enum([
  'stuck_ticket',
  'done_no_code',
  'code_no_movement',
  'sprint_behind',
  'churn_anomaly',
])
export type RiskFlagKind = z.output<typeof riskFlagKindSchema>

export const riskSeverities = {
  sprint_behind: 'high',
  stuck_ticket: 'high',
  done_no_code: 'medium',
  code_no_movement: 'medium',
  churn_anomaly: 'medium',
} as const satisfies Record<RiskFlagKind, 'high' | 'medium' | 'low'>

export const riskFlagSchema = z.object({
  id: z.string(),
  kind: riskFlagKindSchema,
  /** A ticket, a sprint ("sprint_behind") or the path of a changed file ("churn_anomaly"). */
  targetId: z.string().optional(),
  title: z.string(),
  evidence: z.record(z.string(), z.unknown()),
  computedAt: z.string(),
  state: z.enum(['open', 'dismissed', 'snoozed']),
  snoozedUntil: z.string().optional(),
  /** A later pass that finds the same risk refreshes the flag with the same key. */
  dedupeKey: z.string(),
})
export type RiskFlag = z.output<typeof riskFlagSchema>

export const riskFlagActionInputSchema = z.object({ flagId: z.string() })

export const riskFlagSnoozeInputSchema = z.object({
  flagId: z.string(),
  days: z.int().min(1).max(30).default(3),
})

export const riskRadarRunResultSchema = z.object({
  flags: z.number(),
  /** One line for each detector that did not run, with the reason. */
  skipped: z.string().array(),
})
export type RiskRadarRunResult = z.output<typeof riskRadarRunResultSchema>

export const radarRequests = {
  riskFlagsList: request('radar:list', 'listRiskFlags', noInput, riskFlagSchema.array()),
  riskFlagDismiss: request(
    'radar:dismiss',
    'dismissRiskFlag',
    riskFlagActionInputSchema,
    noReply,
    (flagId: string) => ({ flagId }),
  ),
  riskFlagSnooze: request(
    'radar:snooze',
    'snoozeRiskFlag',
    riskFlagSnoozeInputSchema,
    noReply,
    (flagId: string, days?: number) => ({ flagId, days: days ?? 3 }),
  ),
  riskRadarRun: request('radar:run', 'runRiskRadar', noInput, riskRadarRunResultSchema),
}
