import { randomUUID } from 'node:crypto'
import { inTransaction, statement, writeAll } from '../database'

export interface ChangedPath {
  /** The new one when the file was renamed or copied. */
  path: string
  changeType: 'added' | 'modified' | 'deleted' | 'renamed' | 'copied'
}

const INSERT_PATH = `
  INSERT INTO commit_changed_paths (id, commit_id, path, change_type) VALUES (@id, @commitId, @path, @changeType)`

/** They take the place of those stored before. */
export function upsertCommitChangedPaths(commitId: string, paths: readonly ChangedPath[]): void {
  inTransaction(() => {
    statement('DELETE FROM commit_changed_paths WHERE commit_id = ?').run(commitId)
    writeAll(
      INSERT_PATH,
      paths.map(({ path, changeType }) => ({ id: randomUUID(), commitId, path, changeType })),
    )
  })
}

export function listCommitChangedPathsFromDb(commitId: string): ChangedPath[] {
  return statement<ChangedPath>(`
    SELECT path, change_type AS changeType FROM commit_changed_paths WHERE commit_id = ? ORDER BY path`).all(
    commitId,
  )
}

export interface FileChurn {
  path: string
  commitCount: number
  lastTouchedAt: string
}

interface ChurnOptions {
  /** Upper and lower case count as the same. */
  pathPrefix?: string
  since?: string
  until?: string
  limit?: number
}

const FILE_CHURN = `
  SELECT path, count(DISTINCT commit_id) AS commitCount, max(committed_at) AS lastTouchedAt
  FROM git_commits JOIN commit_changed_paths ON commit_id = git_commits.id
  WHERE connection_id = @connectionId
        AND committed_at >= @since AND (@until IS NULL OR committed_at <= @until)
        AND uncounted = 0 AND instr(parent_shas_json, ',') = 0
        AND lower(substr(path, 1, length(@pathPrefix))) = lower(@pathPrefix)
  GROUP BY path ORDER BY commitCount DESC, lastTouchedAt DESC LIMIT @limit`

/** The files that most commits changed, those first. A merge would count the changes of its branch again. */
export function queryFileChurnFromDb(
  connectionId: string,
  { pathPrefix = '', since = '', until, limit = 25 }: ChurnOptions = {},
): FileChurn[] {
  const values = { connectionId, pathPrefix, since, until: until ?? null, limit }
  return statement<FileChurn>(FILE_CHURN).all(values)
}
