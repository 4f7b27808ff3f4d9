/*
 * Builds a few open risk flags of different kinds, all computed a fifth of DAY_MS before this
 * module loads. The title also serves as id and dedupe key, so two flags must not share a title.
 */
import { DAY_MS } from '../../shared/dayMs'
import type { RiskFlag, RiskFlagKind } from '../../shared/insights/radar'

const flagOf = (kind: RiskFlagKind, targetId: string, title: string): RiskFlag => ({
  id: title,
  kind,
  targetId,
  title,
  evidence: {},
  computedAt: new Date(Date.now() - DAY_MS / 5).toISOString(),
  state: 'open',
  dedupeKey: title,
})

export const sampleFlags = [
  flagOf('stuck_ticket', 'PAY-1468', 'PAY-1468 stuck in In Review for 9d (team p75: 2.4d)'),
  flagOf('code_no_movement', 'PAY-1471', 'PAY-1471 has 4 recent commits but no status movement in 14d'),
  flagOf('done_no_code', 'PAY-1466', 'PAY-1466 marked Done with no linked code'),
  flagOf('sprint_behind', 'sprint-42', 'PAY Sprint 42 is behind: 38% done at 62% of its time'),
]
