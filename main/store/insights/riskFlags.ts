import { randomUUID } from 'node:crypto'
import { DAY_MS } from '../../../shared/dayMs'
import type { RiskFlag } from '../../../shared/insights/radar'
import { inTransaction, statement } from '../database'
import { asBrought, updateChanged } from '../updateChanged'
import { withoutNulls } from '../withoutNulls'

export type FoundRisk = Pick<RiskFlag, 'kind' | 'targetId' | 'title' | 'evidence'>

interface FlagRow extends Omit<RiskFlag, 'evidence'> {
  evidence: string
}

/**
 * Stands in `computed_at` for the time of the workspace's last pass. So a flag that each pass finds again needn't be
 * written each time.
 */
const FOUND_LAST = ''

const ACTIVE_FLAGS = `
  SELECT flag.id, kind, target_id AS targetId, title, evidence_json AS evidence,
         CASE computed_at WHEN '${FOUND_LAST}' THEN radar_pass_at ELSE computed_at END AS computedAt, state,
         snoozed_until AS snoozedUntil, dedupe_key AS dedupeKey
  FROM risk_flags AS flag JOIN quartzmill_workspaces AS workspace ON workspace.id = quartzmill_workspace_id
  WHERE workspace.id = ? AND (state = 'open' OR state = 'snoozed' AND snoozed_until <= ?)
  ORDER BY computedAt DESC, kind`

/** The flags that are open or whose snooze is over, newest first. */
export function listActiveRiskFlags(workspaceId: string, now: Date): RiskFlag[] {
  return statement<FlagRow>(ACTIVE_FLAGS)
    .all(workspaceId, now.toISOString())
    .map(row => ({ ...withoutNulls(row), evidence: parseEvidence(row.evidence) }))
}

function parseEvidence(text: string): RiskFlag['evidence'] {
  try {
    const evidence = JSON.parse(text)
    return evidence && typeof evidence === 'object' && !Array.isArray(evidence) ? evidence : {}
  } catch {
    return {}
  }
}

/** A risk that is found again gets its new title and evidence. What a person decided about its flag stays. */
const UPSERT_FLAG = `
  INSERT INTO risk_flags (id, quartzmill_workspace_id, kind, target_id, title, evidence_json, computed_at, dedupe_key)
  SELECT @id, id, @kind, @targetId, @title, @evidence, '${FOUND_LAST}', @dedupeKey
  FROM quartzmill_workspaces WHERE id = @workspaceId
  ON CONFLICT (quartzmill_workspace_id, dedupe_key)
  ${updateChanged(asBrought('title', 'evidence_json', 'computed_at'))}`

/** Answers the key by which a later pass finds the same flag. */
export function upsertRiskFlag(workspaceId: string, { kind, targetId, title, evidence }: FoundRisk): string {
  const dedupeKey = `${kind}:${targetId ?? title}`
  statement(UPSERT_FLAG).run({
    id: randomUUID(),
    workspaceId,
    kind,
    targetId: targetId ?? null,
    title,
    evidence: JSON.stringify(evidence),
    dedupeKey,
  })
  return dedupeKey
}

const NOT_FOUND = `
  quartzmill_workspace_id = @workspaceId AND dedupe_key NOT IN (SELECT value FROM json_each(@foundKeys))`

/** A snoozed flag goes if its snooze ends before the next daily pass: it would bring back a risk that is over. */
const PRUNE_FLAGS = `
  DELETE FROM risk_flags
  WHERE ${NOT_FOUND} AND (state = 'open' OR state = 'snoozed' AND snoozed_until <= @nextPassAt)`

/** Deletes what the pass of that time did not find again, and says how many they were. */
export function pruneStaleOpenRiskFlags(
  workspaceId: string,
  computedAt: string,
  foundKeys: readonly string[],
): number {
  const nextPassAt = new Date(Date.parse(computedAt) + DAY_MS).toISOString()
  const values = { workspaceId, foundKeys: JSON.stringify(foundKeys), nextPassAt }
  return statement(PRUNE_FLAGS).run(values).changes
}

/** A flag that stays without being found again keeps the time of the pass before, which was the last to find it. */
const KEEP_EARLIER_TIME = `
  UPDATE risk_flags SET computed_at = radar_pass_at FROM quartzmill_workspaces AS workspace
  WHERE workspace.id = quartzmill_workspace_id AND computed_at = '${FOUND_LAST}' AND ${NOT_FOUND}`

/** The outcome of one pass takes the place of the last one's at once. */
export function storeRiskPass(workspaceId: string, computedAt: string, found: readonly FoundRisk[]): void {
  inTransaction(() => {
    const foundKeys = found.map(risk => upsertRiskFlag(workspaceId, risk))
    pruneStaleOpenRiskFlags(workspaceId, computedAt, foundKeys)
    statement(KEEP_EARLIER_TIME).run({ workspaceId, foundKeys: JSON.stringify(foundKeys) })
    statement('UPDATE quartzmill_workspaces SET radar_pass_at = ? WHERE id = ?').run(computedAt, workspaceId)
  })
}

export function findLastRiskPass(workspaceId: string): string | undefined {
  const time = statement<string | null>(
    'SELECT radar_pass_at FROM quartzmill_workspaces WHERE id = ?',
  ).pluck()
  return time.get(workspaceId) ?? undefined
}

/** The flag isn't shown again, even if later passes find the same risk. */
export function dismissRiskFlag(flagId: string): void {
  statement(`UPDATE risk_flags SET state = 'dismissed', snoozed_until = NULL WHERE id = ?`).run(flagId)
}

export function snoozeRiskFlag(flagId: string, until: string): void {
  statement(`UPDATE risk_flags SET state = 'snoozed', snoozed_until = ? WHERE id = ?`).run(until, flagId)
}

const TARGETS = `
  SELECT wanted.value AS targetId, coalesce(tickets.project_id, sprints.project_id) AS projectId
  FROM json_each(?) AS wanted
  LEFT JOIN tickets ON tickets.id = wanted.value
  LEFT JOIN sprints ON sprints.id = wanted.value`

/** The Jira project of each flag that is about a ticket or a sprint. */
export function listProjectsOfFlags(flags: readonly RiskFlag[]): Map<RiskFlag, string> {
  const targets = flags.filter(({ kind }) => kind !== 'churn_anomaly').map(({ targetId }) => targetId)
  const rows = statement<{ targetId: string; projectId: string | null }>(TARGETS).all(JSON.stringify(targets))
  const projects = new Map(rows.map(({ targetId, projectId }) => [targetId, projectId]))
  return new Map(
    flags.flatMap(flag => {
      const projectId = flag.kind === 'churn_anomaly' ? null : projects.get(flag.targetId ?? '')
      return projectId ? [[flag, projectId] as const] : []
    }),
  )
}
