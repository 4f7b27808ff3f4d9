import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import { readTexts } from '../readList'
import { withoutNulls } from '../withoutNulls'

export interface GitCommitRecord extends GitCommit {
  /** Absent when no parents are known. */
  parentShas?: string[]
  /** 1 for a commit that took the place of a branch's commits, which are stored as well. */
  squashesBranch?: 1
  /** When the commit was first written; it may have been rebased since. It is stored, but not read again. */
  authoredAt?: string
}

export interface CommitRow extends Omit<GitCommitRecord, 'parentShas'> {
  parents: string
}

export const SELECT_COMMITS = `
  SELECT git_commits.id, git_commits.project_id AS projectId, sha, short_sha AS shortSha, title, message,
         author_name AS authorName, author_email AS authorEmail, author_user_id AS authorUserId,
         committed_at AS committedAt, parent_shas_json AS parents, web_url AS webUrl,
         lines_added AS linesAdded, lines_deleted AS linesDeleted, lines_total AS linesTotal,
         nullif(squashes_branch, 0) AS squashesBranch
  FROM git_commits`

/** The time of writing decides where a rebase has committed a whole branch within a second. */
export const NEWEST_COMMIT_FIRST = 'committed_at DESC, authored_at DESC'

/** True for merges and for what was squashed: their lines are those of a whole branch, counted again. */
export const REPEATS_LINES = `(instr(parent_shas_json, ',') OR squashes_branch)`

/** GitLab's words in the merge of a merge request, and in each merge that it only tried. */
export const MERGES_REQUEST = `instr(message, 'See merge request ') > 0 AND instr(parent_shas_json, ',') > 0`

export function rowToGitCommit({ parents, ...row }: CommitRow): GitCommitRecord {
  const parentShas = readTexts(parents)
  return { ...withoutNulls(row), ...(parentShas.length && { parentShas }) }
}

/** Gives a commit what it has to have before it is stored: a title, a message and an author. */
export function normalizeGitCommit(commit: GitCommitRecord): GitCommitRecord {
  const message = textOf(commit.message)
  const title = textOf(commit.title) || firstLine(message) || commit.shortSha || commit.sha
  return {
    ...commit,
    title,
    message: message || title,
    authorName: textOf(commit.authorName) || UNKNOWN_AUTHOR,
  }
}

/** The name that commits without a known author are stored under. */
export const UNKNOWN_AUTHOR = 'Unknown'
const LONGEST_PLACEHOLDER = 12

type Described = Pick<GitCommit, 'sha' | 'shortSha' | 'title' | 'message' | 'authorName'>

/** True for a commit of which nothing but its sha is known. */
export function isIncompleteGitCommit(commit: Described): boolean {
  const sha = textOf(commit.sha)
  const shortSha = textOf(commit.shortSha)
  const title = textOf(commit.title)
  const message = textOf(commit.message)
  if (!sha || !shortSha) return true
  if (textOf(commit.authorName) !== UNKNOWN_AUTHOR) return false
  const shas = [sha, shortSha]
  return (
    shas.includes(title) ||
    shas.includes(message) ||
    (title === message && title.length <= LONGEST_PLACEHOLDER)
  )
}

export function firstLine(text: string): string {
  return text.split('\n', 1)[0]!.trim()
}

function textOf(value: string | undefined): string {
  return value?.trim() ?? ''
}
