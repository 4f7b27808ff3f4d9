/*
 * Runs the radar's detectors one after another over a workspace's Jira and GitLab data and
 * collects what they find in one list, which is stored at the end. The baselines come first,
 * because the check for stuck tickets needs them and their number of moves also decides whether
 * sprints are judged. A detector that lacks history adds a reason to skipped instead of a flag,
 * and those reasons are both logged and returned. The thresholds come from the workspace's
 * preferences.
 */
import { DAY_MS } from '../../../shared/dayMs'
import type { RiskRadarRunResult } from '../../../shared/insights/radar'
import { round } from '../../../shared/insights/round'
import { logMain } from '../../log'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { type ActiveSprint, listActiveSprints } from '../../store/insights/analyticsRows'
import {
  listCodeWithoutMovement,
  listDoneWithoutCode,
  readOpenTicketRows,
} from '../../store/insights/radarRows'
import { type FoundRisk, storeRiskPass } from '../../store/insights/riskFlags'
import { nextTurn } from '../../store/nextTurn'
import { getWorkspacePreferencesFromDb } from '../../store/workspaces/preferences'
import { elapsedShare } from '../analytics/deliveryForecasts'
import { computeDwellBaselines, type DwellBaselines } from './dwellBaselines'
import { findChurnAnomalies } from './fileChurn'

/**
 * Looks for trouble in what is mirrored of a workspace. The flags change together at the end, so nobody sees half a
 * pass, and one that fails changes nothing.
 *
 * @param knowsCode whether GitLab has been read: before that, missing code says nothing about a ticket
 */
export async function runRiskRadarPass(
  workspaceId: string,
  now: Date,
  { knowsCode = true }: { knowsCode?: boolean } = {},
): Promise<RiskRadarRunResult> {
  const { radarMinBaselineEvents, radarStuckMultiplier, radarChurnMultiplier } =
    resolveRadarThresholds(workspaceId)
  const jiraId = findConnectionByWorkspaceAndProviderFromDb(workspaceId, 'jira')?.id ?? ''
  const gitlabId = findConnectionByWorkspaceAndProviderFromDb(workspaceId, 'gitlab')?.id
  const daysAgo = (days: number) => new Date(now.getTime() - days * DAY_MS).toISOString()
  const skipped: string[] = []
  const found: FoundRisk[] = []

  const baselines = await computeDwellBaselines(jiraId, now)
  const { eventCount } = baselines
  // With so few moves nobody can tell what is usual in this team.
  const isTooThin = eventCount < radarMinBaselineEvents
  // Reaching the least count is enough: with the default of 30, 29 moves skip the check and 30 run
  // it.
  if (isTooThin)
    skipped.push(
      `stuck_ticket: only ${eventCount} status events (< ${radarMinBaselineEvents}) — history too thin to baseline`,
    )
  else found.push(...(await findStuckTickets(jiraId, baselines, radarStuckMultiplier, now)))
  await nextTurn()

  // Before GitLab has been read, every finished ticket would seem to lack code. The check then
  // yields nothing and isn't listed as skipped.
  const doneWithoutCode = knowsCode ? listDoneWithoutCode(jiraId, daysAgo(14)) : []
  for (const { id, key, title } of doneWithoutCode)
    found.push({
      kind: 'done_no_code',
      targetId: id,
      title: `${key} marked Done with no linked code`,
      evidence: { ticketKey: key, ticketTitle: title, window: '14d' },
    })
  await nextTurn()

  // Commits are looked for in the last 7 days but moves in the last 14, so a ticket that moved ten
  // days ago isn't flagged for fresh commits.
  for (const ticket of listCodeWithoutMovement(jiraId, daysAgo(7), daysAgo(14))) {
    const { id, key, status, recentCommits, lastMoveAt } = ticket
    const commits = `${recentCommits} recent commit${recentCommits === 1 ? '' : 's'}`
    found.push({
      kind: 'code_no_movement',
      targetId: id,
      title: `${key} has ${commits} but no status movement in 14d`,
      evidence: { ticketKey: key, ticketTitle: ticket.title, status, recentCommits, lastMoveAt },
    })
  }
  await nextTurn()

  if (isTooThin) skipped.push('sprint_behind: skipped with stuck_ticket — history too thin to baseline')
  else found.push(...listActiveSprints(jiraId).flatMap(sprint => judgeSprint(sprint, now)))

  // Without GitLab there is neither a flag nor a skip reason. With it, undefined means that there
  // was no history to compare with, while an empty list means that no file stood out.
  if (gitlabId) {
    const churn = await findChurnAnomalies(gitlabId, radarChurnMultiplier, now)
    if (churn) found.push(...churn)
    else skipped.push('churn_anomaly: no trailing churn history to baseline')
  }

  // This needs the findings of all detectors at once, because a stored flag whose reason is no
  // longer among them can be removed.
  storeRiskPass(workspaceId, now.toISOString(), found)
  for (const reason of skipped) logMain('info', 'radar', `Radar detector skipped: ${reason}`)
  logMain('info', 'radar', `Risk radar pass complete: ${found.length} flag(s)`, { skipped: skipped.length })
  return { flags: found.length, skipped }
}

/**
 * Each threshold falls back by itself, and a stored 0 is kept because ?? replaces just null and
 * undefined.
 */
function resolveRadarThresholds(workspaceId: string) {
  const own = getWorkspacePreferencesFromDb(workspaceId)
  return {
    radarMinBaselineEvents: own.radarMinBaselineEvents ?? 30,
    radarStuckMultiplier: own.radarStuckMultiplier ?? 1.25,
    radarChurnMultiplier: own.radarChurnMultiplier ?? 3,
  }
}

/**
 * Compares how long each open ticket has been in its status with what is usual for that status.
 * The rows arrive through a callback that fills the list, so the read has to be awaited before the
 * list is returned.
 */
async function findStuckTickets(
  connectionId: string,
  { p75Days, lastMoveAt }: DwellBaselines,
  multiplier: number,
  now: Date,
): Promise<FoundRisk[]> {
  const found: FoundRisk[] = []
  await readOpenTicketRows(connectionId, ticket => {
    const { id, key, title, status, category, updatedAt } = ticket
    // Baselines are kept by status name, so statuses of the same name share one. A status that no
    // ticket has left yet has none, and its tickets are passed over.
    const baseline = p75Days.get(status ?? 'Unknown')
    const movedAt = lastMoveAt.get(id)
    // A ticket that was never begun isn't stuck: it waits its turn, however long.
    if (!baseline || (category === 'todo' && !movedAt)) return
    // A ticket without a recorded move is measured from its last update instead.
    const dwell = (now.getTime() - Date.parse(movedAt ?? updatedAt)) / DAY_MS
    // The floor of one day keeps quick statuses quiet: a baseline of 0.5 gives 0.625, but a ticket
    // must still stand for more than a day. The negated comparison also drops a NaN from a date
    // that can't be parsed.
    if (!(dwell > Math.max(baseline * multiplier, 1))) return
    const p75 = round(baseline, 1)
    found.push({
      kind: 'stuck_ticket',
      targetId: id,
      title: `${key} stuck in ${status} for ${round(dwell)}d (team p75: ${p75.toFixed(1)}d)`,
      evidence: {
        ticketKey: key,
        ticketTitle: title,
        status,
        dwellDays: round(dwell, 1),
        p75Days: p75,
        multiplier,
        lastMoveAt: movedAt ?? updatedAt,
      },
    })
  })
  return found
}

/**
 * Flags a sprint whose completed share is less than half its elapsed share: at 50% elapsed, 1 of 5
 * tickets is 0.2, below 0.25.
 */
function judgeSprint({ id, name, startsAt, endsAt, total, completed }: ActiveSprint, now: Date): FoundRisk[] {
  const elapsed = startsAt && endsAt ? elapsedShare(startsAt, endsAt, now) : undefined
  // A sprint without both dates, less than 30% elapsed or without tickets isn't judged; checking
  // total first also avoids dividing by zero.
  if (elapsed === undefined || elapsed < 0.3 || !total || completed / total >= 0.5 * elapsed) return []
  const elapsedPercent = round(elapsed * 100)
  const completedPercent = round((completed / total) * 100)
  return [
    {
      kind: 'sprint_behind',
      targetId: id,
      title: `${name} is ${elapsedPercent}% elapsed but only ${completedPercent}% complete`,
      evidence: { sprintName: name, elapsedPercent, completedPercent, completed, total },
    },
  ]
}
