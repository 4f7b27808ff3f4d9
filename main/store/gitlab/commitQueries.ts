import { statement } from '../database'
import { containsPattern, matchEveryWord } from '../searchTerms'
import {
  type CommitRow,
  type GitCommitRecord,
  NEWEST_COMMIT_FIRST,
  rowToGitCommit,
  SELECT_COMMITS,
  UNKNOWN_AUTHOR,
} from './commitRecords'

/** A filter that is absent or empty doesn't restrict the list. */
export interface GitCommitFilter {
  connectionId: string
  projectId?: string
  projectIds?: readonly string[]
  authorName?: string
  authors?: readonly CommitAuthor[]
  since?: string
  until?: string
  limit?: number
}

const CONDITIONS = {
  projectId: 'project_id = @projectId',
  projectIds: 'project_id IN (SELECT value FROM json_each(@projectIds))',
  authorName: 'author_name = @authorName',
  authors: `(author_name, coalesce(author_email, '')) IN (
    SELECT value ->> 'authorName', coalesce(value ->> 'authorEmail', '') FROM json_each(@authors))`,
  since: 'committed_at >= @since',
  until: 'committed_at <= @until',
}

/** Newest first, each in its newest state. */
export function listGitCommitsFromDb({
  connectionId,
  limit = 200,
  ...filter
}: GitCommitFilter): GitCommitRecord[] {
  const { conditions, values } = conditionsOf(filter)
  return statement<CommitRow>(`
    ${SELECT_COMMITS} WHERE connection_id = @connectionId AND uncounted = 0${conditions}
    ORDER BY ${NEWEST_COMMIT_FIRST} LIMIT @limit`)
    .all({ ...values, connectionId, limit })
    .map(rowToGitCommit)
}

function conditionsOf(filter: Pick<GitCommitFilter, keyof typeof CONDITIONS>) {
  const names = (Object.keys(CONDITIONS) as (keyof typeof CONDITIONS)[]).filter(name => filter[name]?.length)
  const values = names.map(name => {
    const value = filter[name]
    return [name, typeof value === 'string' ? value : JSON.stringify(value)]
  })
  return {
    conditions: names.map(name => ` AND ${CONDITIONS[name]}`).join(''),
    values: Object.fromEntries(values) as Record<string, string>,
  }
}

const KNOWN_AUTHORS = `
  FROM git_commits
  WHERE connection_id = @connectionId AND trim(author_name) NOT IN ('', '${UNKNOWN_AUTHOR}')`

/** The authors whose commits a list shows, of all projects when none are named. */
export function listGitCommitAuthorsFromDb(
  connectionId: string,
  projectIds: readonly string[] = [],
): string[] {
  return statement<string>(`
    SELECT DISTINCT author_name ${KNOWN_AUTHORS} AND uncounted = 0
      AND (@projectIds = '[]' OR project_id IN (SELECT value FROM json_each(@projectIds)))
    ORDER BY author_name COLLATE NOCASE`)
    .pluck()
    .all({ connectionId, projectIds: JSON.stringify(projectIds) })
}

export interface CommitAuthor {
  authorName: string
  authorEmail?: string
}

/** People appear under each name and address that they signed with. */
export function listDistinctGitCommitAuthorIdentitiesFromDb(connectionId: string): CommitAuthor[] {
  return statement<{ authorName: string; authorEmail: string | null }>(`
    SELECT DISTINCT author_name AS authorName, author_email AS authorEmail ${KNOWN_AUTHORS}
    ORDER BY author_name COLLATE NOCASE`)
    .all({ connectionId })
    .map(({ authorName, authorEmail }) => ({ authorName, ...(authorEmail && { authorEmail }) }))
}

const COMMIT_BY_SHA = `
  ${SELECT_COMMITS}
  WHERE connection_id = @connectionId AND project_id = @projectId AND (sha = @sha OR short_sha = @sha)
  LIMIT 1`

export function getGitCommitByShaFromDb(
  connectionId: string,
  projectId: string,
  sha: string,
): GitCommitRecord | undefined {
  const row = statement<CommitRow>(COMMIT_BY_SHA).get({ connectionId, projectId, sha: sha.toLowerCase() })
  return row && rowToGitCommit(row)
}

const STORED_SHAS = `
  SELECT sha FROM git_commits WHERE project_id = ? AND sha IN (SELECT value FROM json_each(?))`

/** Which of the given commits are stored. */
export function findStoredShas(projectId: string, shas: readonly string[]): Set<string> {
  return new Set(statement<string>(STORED_SHAS).pluck().all(projectId, JSON.stringify(shas)))
}

const LEAST_SHA_LENGTH = 7

/** A range of the table's key: "g" comes after every digit of a sha. */
const COMMIT_BY_SHA_START = `
  ${SELECT_COMMITS}
  WHERE connection_id = @connectionId AND sha >= @start AND sha < @start || 'g'
        AND project_id IN (SELECT id FROM gitlab_projects WHERE connection_id = @connectionId)
  LIMIT 1`

export function findGitCommitByShaAcrossProjects(
  connectionId: string,
  sha: string,
): GitCommitRecord | undefined {
  const start = sha.trim().toLowerCase().replaceAll('%', '')
  if (start.length < LEAST_SHA_LENGTH) return undefined
  const row = statement<CommitRow>(COMMIT_BY_SHA_START).get({ connectionId, start })
  return row && rowToGitCommit(row)
}

const matchingCommits = (conditions: string) => `
  ${SELECT_COMMITS}
  JOIN (SELECT rowid AS found, rank FROM git_commits_fts WHERE git_commits_fts MATCH @match)
    ON git_commits.rowid = found
  WHERE connection_id = @connectionId AND uncounted = 0${conditions} ORDER BY rank LIMIT @limit`

/**
 * All texts are read, which takes half the time in the order in which they lie, without an index. A sha finds earlier
 * states of a commit, too.
 */
const containingCommits = (conditions: string) => `
  ${SELECT_COMMITS} NOT INDEXED
  WHERE connection_id = @connectionId AND (uncounted = 0 OR sha LIKE @pattern)${conditions}
        AND (title LIKE @pattern OR message LIKE @pattern OR author_name LIKE @pattern OR sha LIKE @pattern)
  ORDER BY committed_at DESC LIMIT @limit`

/**
 * A sha or the beginning of one. It needs a digit, since "defaced" is a word. Newer repositories have 64 characters.
 */
const SHA = /^(?=.*\d)[\da-f]{7,64}$/i

/**
 * Best match first. When the words are nowhere found together, it finds the newest commits that hold the query as it
 * stands. So it does for a sha, which is a word only in the texts of other commits. An empty query finds the newest
 * commits of all.
 */
export function searchGitCommitsFromDb(
  connectionId: string,
  query: string,
  limit = 50,
  within: Pick<GitCommitFilter, 'projectIds' | 'authorName'> = {},
): GitCommitRecord[] {
  const match = matchEveryWord(query)
  if (!match) return listGitCommitsFromDb({ ...within, connectionId, limit })
  const { conditions, values } = conditionsOf(within)
  const search = { ...values, connectionId, limit }
  let rows = SHA.test(query.trim())
    ? []
    : statement<CommitRow>(matchingCommits(conditions)).all({ ...search, match })
  if (!rows.length)
    rows = statement<CommitRow>(containingCommits(conditions)).all({
      ...search,
      pattern: containsPattern(query),
    })
  return rows.map(rowToGitCommit)
}
