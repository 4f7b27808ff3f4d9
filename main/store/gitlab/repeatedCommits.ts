import { statement } from '../database'
import { readTexts } from '../readList'
import { MERGES_REQUEST } from './commitRecords'
import { carryManualLinks } from './commitTicketLinks'

/** A machine that writes a whole history makes more commits than this in a second, and nobody rebases those. */
const MOST_IN_A_SECOND = 500

/**
 * Rebasing changes neither the author, nor the title, nor the second in which a commit was written. The index of these
 * times leads to few rows, and "+" keeps SQLite from taking the index of the project instead.
 */
const SHARED_SECONDS = `
  SELECT authored_at FROM git_commits
  WHERE authored_at IN (SELECT value FROM json_each(?)) AND +project_id = ?
  GROUP BY authored_at HAVING count(*) BETWEEN 2 AND ${MOST_IN_A_SECOND}`

const WRITTEN_AT = `
  SELECT id, sha, parent_shas_json AS parents, uncounted,
         json_array(author_name, author_email, title) AS work
  FROM git_commits
  WHERE authored_at = ? AND +project_id = ? AND NOT (${MERGES_REQUEST})
  ORDER BY committed_at DESC, sha`

interface WrittenCommit {
  id: string
  sha: string
  parents: string
  uncounted: 0 | 1
  /** What was written, as one text: it is the same for all states of one commit. */
  work: string
}

const listWrittenAt = (projectId: string, second: string) =>
  statement<WrittenCommit>(WRITTEN_AT).all(second, projectId)

/** Leaves only the newest state of each commit to be counted, among those that were written at the given times. */
export function countCommitsOnce(projectId: string, authoredAt: readonly string[]): void {
  const shared = statement<string>(SHARED_SECONDS).pluck().all(JSON.stringify(authoredAt), projectId)
  const mark = statement('UPDATE git_commits SET uncounted = ? WHERE id = ?')
  for (const second of shared) {
    const commits = listWrittenAt(projectId, second)
    const newest = findNewestStates(commits)
    for (const { id, uncounted } of commits) {
      const newestState = newest.get(id)
      const isRepeated = newestState !== undefined
      if (isRepeated === (uncounted === 1)) continue
      mark.run(isRepeated ? 1 : 0, id)
      if (isRepeated) carryManualLinks(id, newestState)
    }
  }
}

/** The newest state of a commit that was rebased or picked since, which counts in its place. */
export function findNewestState(commitId: string): string | undefined {
  const commit = statement<{ projectId: string; second: string | null }>(
    'SELECT project_id AS projectId, authored_at AS second FROM git_commits WHERE id = ? AND uncounted = 1',
  ).get(commitId)
  return commit?.second
    ? findNewestStates(listWrittenAt(commit.projectId, commit.second)).get(commitId)
    : undefined
}

/**
 * Finds the newest state of each commit, by the ids of its earlier states. Commits that follow one another are no
 * states of one commit, however alike they are: a script makes several in a second.
 */
function findNewestStates(newestFirst: readonly WrittenCommit[]): Map<string, string> {
  const parentsOf = new Map(newestFirst.map(commit => [commit, readTexts(commit.parents)]))
  const followed = new Set([...parentsOf.values()].flat())
  const bySha = new Map(newestFirst.map(commit => [commit.sha, commit]))
  const counted = new Map<string, { id: string; tip: WrittenCommit }>()
  const reached = new Set<WrittenCommit>()
  const newest = new Map<string, string>()
  for (const tip of newestFirst) {
    if (followed.has(tip.sha)) continue
    // The commits that lead to the tip join the line while it is walked along.
    const line = [tip]
    for (const commit of line) {
      if (reached.has(commit)) continue
      reached.add(commit)
      const first = counted.get(commit.work)
      if (!first) counted.set(commit.work, { id: commit.id, tip })
      else if (first.tip !== tip) newest.set(commit.id, first.id)
      for (const sha of parentsOf.get(commit)!) if (bySha.has(sha)) line.push(bySha.get(sha)!)
    }
  }
  return newest
}

const COUNT_MERGES = `
  WITH merges AS (
    SELECT id, committed_at, sha,
           CAST(substr(message, instr(message, @words) + length(@words)) AS INTEGER) AS iid
    FROM git_commits
    WHERE project_id = @projectId AND ${MERGES_REQUEST} AND instr(message, @words) > 0),
  decided AS (
    SELECT merges.id, state <> 'merged'
                      OR row_number() OVER (PARTITION BY merges.iid ORDER BY committed_at DESC, merges.sha) > 1 AS mark
    FROM merges JOIN gitlab_merge_requests AS request ON project_id = @projectId AND request.iid = merges.iid)
  UPDATE git_commits SET uncounted = mark FROM decided WHERE git_commits.id = decided.id AND uncounted <> mark`

/**
 * A squashed commit repeats the lines of its branch, where that is stored as well. GitLab leaves a branch of a single
 * commit as it is.
 */
const MARK_SQUASHES = `
  WITH decided AS (
    SELECT squash.id, EXISTS (SELECT 1 FROM git_commits WHERE project_id = @projectId AND sha = request.sha) AS mark
    FROM gitlab_merge_requests AS request
    JOIN git_commits AS squash ON squash.project_id = @projectId AND squash.sha = squash_commit_sha
    WHERE request.project_id = @projectId AND squash_commit_sha <> request.sha)
  UPDATE git_commits SET squashes_branch = mark FROM decided
  WHERE git_commits.id = decided.id AND squashes_branch <> mark`

/**
 * Of the merges that GitLab made of a merge request, the last one counts, and only once the request is merged. Where it
 * was squashed, the lines count once.
 */
export function countMergesOnce(projectId: string, pathWithNamespace: string): void {
  statement(COUNT_MERGES).run({ projectId, words: `See merge request ${pathWithNamespace}!` })
  statement(MARK_SQUASHES).run({ projectId })
}
