import { summarizeError } from '../../log'
import { updateGitCommitLineStats } from '../../store/gitlab/gitCommits'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { store } from '../../sync/run'
import { readMirrorLineStats } from '../mirrors/readMirrorLineStats'
import { type LineStatRun, logBackfill, reportProgress } from './lineStatRun'

/** What git counts, and one transaction writes, at once. */
const PORTION = 500

/** The cheapest source. What a mirror can't tell stays pending. */
export async function fillFromMirror(
  run: LineStatRun,
  project: GitLabProjectRecord,
  pending: Set<string>,
): Promise<void> {
  const { mirrorPath, mirrorStatus, pathWithNamespace, source } = project
  if (!mirrorPath || mirrorStatus !== 'ready') return
  const place = { mirrorPath, gitlabProjectId: source.externalId }
  logBackfill('info', `Mirror stats for ${pathWithNamespace}`, { pending: pending.size, ...place })
  const shas = [...pending]
  let missing: { sha: string; reason: string } | undefined
  for (let start = 0; start < shas.length; start += PORTION) {
    const asked = shas.slice(start, start + PORTION)
    let reason = 'not in the mirror'
    const counted = await readMirrorLineStats(mirrorPath, asked).catch(error => {
      reason = summarizeError(error)
      return new Map<string, never>()
    })
    await store(run, connectionId => {
      for (const [sha, stats] of counted) {
        if (!updateGitCommitLineStats(connectionId, project.id, sha, stats)) continue
        pending.delete(sha)
        run.updated += 1
      }
    })
    const sha = asked.find(one => !counted.has(one))
    if (sha) missing ??= { sha, reason }
    reportProgress(run, project, `Mirror stats for ${pathWithNamespace}…`)
  }
  if (missing)
    logBackfill('warn', 'Mirror missing commit object', {
      project: pathWithNamespace,
      mirrorPath,
      ...missing,
    })
  const done = { updated: shas.length - pending.size, remaining: pending.size }
  logBackfill('info', `Mirror pass done for ${pathWithNamespace}`, done)
}
