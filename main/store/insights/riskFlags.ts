import { randomUUID } from 'node:crypto'
import type { RiskFlag } from '../../../shared/insights/radar'
import { inTransaction, statement } from '../database'
import { withoutNulls } from '../withoutNulls'

export type FoundRisk = Pick<RiskFlag, 'kind' | 'targetId' | 'title' | 'evidence'>

interface FlagRow extends Omit<RiskFlag, 'evidence'> {
  evidence: string
}

const ACTIVE_FLAGS = `
  SELECT id, kind, target_id AS targetId, title, evidence_json AS evidence, computed_at AS computedAt, state,
         snoozed_until AS snoozedUntil, dedupe_key AS dedupeKey
  FROM risk_flags
  WHERE quartzmill_workspace_id = ? AND (state = 'open' OR state = 'snoozed' AND snoozed_until <= ?)
  ORDER BY computed_at DESC, kind`

/** Newest first: open ones, and those whose snooze is over. */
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

/** What a person decided about a flag stays: a risk that is found again only tells how it stands now. */
const UPSERT_FLAG = `
  INSERT INTO risk_flags (id, quartzmill_workspace_id, kind, target_id, title, evidence_json, computed_at, dedupe_key)
  SELECT @id, id, @kind, @targetId, @title, @evidence, @computedAt, @dedupeKey
  FROM quartzmill_workspaces WHERE id = @workspaceId
  ON CONFLICT (quartzmill_workspace_id, dedupe_key) DO UPDATE SET
    title = excluded.title, evidence_json = excluded.evidence_json, computed_at = excluded.computed_at`

export function upsertRiskFlag(
  workspaceId: string,
  { kind, targetId, title, evidence, computedAt }: FoundRisk & { computedAt: string },
): void {
  statement(UPSERT_FLAG).run({
    ...{ workspaceId, kind, title, computedAt },
    id: randomUUID(),
    targetId: targetId ?? null,
    evidence: JSON.stringify(evidence),
    dedupeKey: `${kind}:${targetId ?? title}`,
  })
}

/** A snooze that ends before the next daily pass would bring back a risk that is long over. */
const PRUNE_FLAGS = `
  DELETE FROM risk_flags
  WHERE quartzmill_workspace_id = @workspaceId AND computed_at <> @computedAt
        AND (state = 'open' OR state = 'snoozed' AND snoozed_until <= @nextPassAt)`

const DAY_MS = 86_400_000

/** Deletes what the pass of that time did not find again, and says how many they were. */
export function pruneStaleOpenRiskFlags(workspaceId: string, computedAt: string): number {
  const nextPassAt = new Date(Date.parse(computedAt) + DAY_MS).toISOString()
  return statement(PRUNE_FLAGS).run({ workspaceId, computedAt, nextPassAt }).changes
}

/** The outcome of one pass takes the place of the last one's at once. */
export function storeRiskPass(workspaceId: string, computedAt: string, found: readonly FoundRisk[]): void {
  inTransaction(() => {
    for (const risk of found) upsertRiskFlag(workspaceId, { ...risk, computedAt })
    pruneStaleOpenRiskFlags(workspaceId, computedAt)
  })
}

/** Stays silent for good. */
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
