import { randomUUID } from 'node:crypto'
import { inTransaction, statement, writeAll } from '../database'
import { readInTurns } from '../readInTurns'

export interface ChangedPath {
  /** The new path when the file was renamed or copied. */
  path: string
  changeType: 'added' | 'modified' | 'deleted' | 'renamed' | 'copied'
}

const DELETE_OTHER_PATHS = `
  DELETE FROM commit_changed_paths
  WHERE commit_id = ? AND (path, change_type) NOT IN (SELECT value ->> 'path', value ->> 'changeType' FROM json_each(?))`

const INSERT_PATH = `
  INSERT INTO commit_changed_paths (id, commit_id, path, change_type)
  SELECT @id, @commitId, @path, @changeType
  WHERE NOT EXISTS (
    SELECT 1 FROM commit_changed_paths WHERE commit_id = @commitId AND path = @path AND change_type = @changeType)`

/** Replaces what is stored of the paths that a commit changed. */
export function upsertCommitChangedPaths(commitId: string, paths: readonly ChangedPath[]): void {
  inTransaction(() => {
    statement(DELETE_OTHER_PATHS).run(commitId, JSON.stringify(paths))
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

/** Merges are left out: they would count the changes of their branches again. */
const CHANGES = `
  SELECT committed_at, rowid,
         (SELECT json_group_array(path) FROM commit_changed_paths WHERE commit_id = git_commits.id)
  FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @last AND committed_at <= @until
        AND (committed_at > @last OR rowid > @row) AND uncounted = 0 AND instr(parent_shas_json, ',') = 0
  ORDER BY committed_at, rowid LIMIT @limit`

/** The files that each commit changed, oldest commit first. */
function readChangedPaths(
  connectionId: string,
  since: string,
  until: string,
  take: (committedAt: string, paths: Set<string>) => void,
): Promise<void> {
  return readInTurns<[committedAt: string, row: number, paths: string]>(
    CHANGES,
    { connectionId, last: since, until },
    ([committedAt, _row, paths]) => {
      if (paths !== '[]') take(committedAt, new Set(JSON.parse(paths)))
    },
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

/** Compared as a text, it comes after every time. */
const AFTER_ALL_TIMES = '~'

/** The files that most commits changed, those first. Other work gets its turns, since there may be many. */
export async function queryFileChurnFromDb(
  connectionId: string,
  { pathPrefix = '', since = '', until = AFTER_ALL_TIMES, limit = 25 }: ChurnOptions = {},
): Promise<FileChurn[]> {
  const prefix = pathPrefix.toLowerCase()
  const files = new Map<string, FileChurn>()
  await readChangedPaths(connectionId, since, until, (lastTouchedAt, paths) => {
    for (const path of paths) {
      const commitCount = (files.get(path)?.commitCount ?? 0) + 1
      if (path.toLowerCase().startsWith(prefix)) files.set(path, { path, commitCount, lastTouchedAt })
    }
  })
  return [...files.values()]
    .sort(
      (one, other) =>
        other.commitCount - one.commitCount || other.lastTouchedAt.localeCompare(one.lastTouchedAt),
    )
    .slice(0, limit)
}
