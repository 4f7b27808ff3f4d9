/*
 * Defines commits, their links to Jira tickets and their per-file diffs as zod schemas, along with
 * the inputs of the requests that list, search, link and unlink them. The exported types are
 * inferred from the schemas, so a field is changed in the schema and the type follows. Times are
 * plain strings here: the schemas don't check that they can be read as dates.
 */
import { z } from 'zod'

/**
 * A list request above this fails to parse instead of being cut down to it: 5000 passes, 5001 is
 * rejected.
 */
export const GITLAB_COMMITS_LIST_LIMIT_MAX = 5000
/** How many commits the commit browser asks for. */
export const GITLAB_COMMITS_LIST_LIMIT_DEFAULT = 2000

/**
 * Absent and 0 mean different things: 0 is a count that was read, such as the deleted lines of a
 * commit that only adds. Don't replace an absent count with 0.
 */
const lineCount = z.int().min(0).optional()

export const gitCommitSchema = z.object({
  id: z.string(),
  projectId: z.string(),
  sha: z.string(),
  shortSha: z.string(),
  title: z.string(),
  message: z.string(),
  authorName: z.string(),
  authorEmail: z.string().optional(),
  authorUserId: z.string().optional(),
  committedAt: z.string(),
  webUrl: z.string(),
  /** The three counts are absent until the commit's statistics have been read. */
  linesAdded: lineCount,
  linesDeleted: lineCount,
  linesTotal: lineCount,
})
export type GitCommit = z.output<typeof gitCommitSchema>

export const commitTicketLinkSchema = z.object({
  id: z.string(),
  commitId: z.string(),
  ticketId: z.string(),
  jiraKey: z.string(),
  linkSource: z.enum(['message_parse', 'manual', 'agent']),
  confidence: z.number().optional(),
})
export type CommitTicketLink = z.output<typeof commitTicketLinkSchema>

export const commitDiffFileSchema = z.object({
  oldPath: z.string().optional(),
  newPath: z.string(),
  /** The hunks alone, without the file's header lines. */
  diff: z.string(),
  newFile: z.boolean().optional(),
  deletedFile: z.boolean().optional(),
  renamedFile: z.boolean().optional(),
})
export type CommitDiffFile = z.output<typeof commitDiffFileSchema>

/** A filter that is absent or empty doesn't restrict the list. */
export const gitlabListCommitsInputSchema = z.object({
  projectId: z.string().optional(),
  projectIds: z.string().array().optional(),
  authorName: z.string().optional(),
  authorUserIds: z.string().array().optional(),
  since: z.string().optional(),
  until: z.string().optional(),
  limit: z.int().min(1).max(GITLAB_COMMITS_LIST_LIMIT_MAX).optional(),
})
export type GitLabListCommitsInput = z.output<typeof gitlabListCommitsInputSchema>

export const gitlabListCommitAuthorsInputSchema = z.object({ projectIds: z.string().array().optional() })

export const gitlabListCommitsForTicketInputSchema = z.object({ ticketId: z.string() })

/**
 * The limit is much lower than for listing: 100 passes, 101 fails to parse.
 */
export const gitlabSearchCommitsInputSchema = z.object({
  query: z.string(),
  limit: z.int().min(1).max(100).optional(),
  projectIds: z.string().array().optional(),
  authorName: z.string().optional(),
})
export type GitLabSearchCommitsInput = z.output<typeof gitlabSearchCommitsInputSchema>

export const gitlabGetCommitDiffInputSchema = z.object({ projectId: z.string(), sha: z.string() })

export const gitlabLinkCommitInputSchema = z.object({
  commitId: z.string(),
  ticketId: z.string(),
  jiraKey: z.string(),
})

/**
 * The two ids are enough to name a link, so neither the link's own id nor the Jira key is needed,
 * unlike when linking.
 */
export const gitlabUnlinkCommitInputSchema = z.object({ commitId: z.string(), ticketId: z.string() })

export const commitLinksInputSchema = z.object({ commitId: z.string() })
