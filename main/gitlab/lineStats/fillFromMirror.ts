/*
 * Takes line counts from a project's local git mirror and writes them to the stored commits,
 * portion by portion. A commit leaves the shared `pending` set only once its stored row has taken
 * the counts, so what remains there is work for another source. A portion that git fails on stays
 * pending, and the next one is still tried.
 */
import { summarizeError } from '../../log'
import { updateGitCommitLineStats } from '../../store/gitlab/gitCommits'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { store } from '../../sync/run'
import { readMirrorLineStats } from '../mirrors/readMirrorLineStats'
import { type LineStatRun, logBackfill, reportProgress } from './lineStatRun'

/** For how many commits git counts the lines at once, which one transaction then writes. */
const PORTION = 500

/** Counts lines in the project's mirror, which is the cheapest source. Commits that it doesn't have stay pending. */
export async function fillFromMirror(
  run: LineStatRun,
  project: GitLabProjectRecord,
  pending: Set<string>,
): Promise<void> {
  const { mirrorPath, mirrorStatus, pathWithNamespace, source } = project
  if (!mirrorPath || mirrorStatus !== 'ready') return
  logBackfill('info', `Mirror stats for ${pathWithNamespace}`, {
    pending: pending.size,
    mirrorPath,
    gitlabProjectId: source.externalId,
  })
  // A copy, because `pending` shrinks during the loop. 1,200 commits give portions of 500, 500 and
  // 200.
  const shas = [...pending]
  let firstMissing: { sha: string; reason: string } | undefined
  for (let start = 0; start < shas.length; start += PORTION) {
    const asked = shas.slice(start, start + PORTION)
    let reason = 'not in the mirror'
    const counted = await readMirrorLineStats(mirrorPath, asked).catch(error => {
      reason = summarizeError(error)
      // An empty map lets the loop go on: nothing of this portion is stored, and its first commit
      // counts as missing, with the error as the reason.
      return new Map<string, never>()
    })
    await store(run, connectionId => {
      for (const [sha, stats] of counted) {
        // Without a stored row that took the counts, the commit stays pending and isn't counted as
        // updated.
        if (!updateGitCommitLineStats(connectionId, project.id, sha, stats)) continue
        pending.delete(sha)
        run.updated += 1
      }
    })
    const missingSha = asked.find(sha => !counted.has(sha))
    if (missingSha) firstMissing ??= { sha: missingSha, reason }
    reportProgress(run, project, `Mirror stats for ${pathWithNamespace}…`)
  }
  if (firstMissing)
    logBackfill('warn', 'Mirror missing commit object', {
      project: pathWithNamespace,
      mirrorPath,
      ...firstMissing,
    })
  const done = { updated: shas.length - pending.size, remaining: pending.size }
  logBackfill('info', `Mirror pass done for ${pathWithNamespace}`, done)
}
