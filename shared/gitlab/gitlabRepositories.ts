import { z } from 'zod'

/** Only GitLab's first page of a folder's entries, or of a repository's branches, is listed. */
export const MOST_LISTED_ENTRIES = 100

export const repositoryTreeEntrySchema = z.object({
  id: z.string(),
  name: z.string(),
  path: z.string(),
  type: z.enum(['tree', 'blob']),
  mode: z.string().optional(),
})
export type RepositoryTreeEntry = z.output<typeof repositoryTreeEntrySchema>

/** The page shows no more of a file than this, since longer texts make it slow. */
export const SHOWN_FILE_CHARACTERS = 12_000

export const repositoryFileContentSchema = z.object({
  path: z.string(),
  ref: z.string(),
  /** The page gets only the beginning of the file. */
  content: z.string(),
  encoding: z.enum(['text', 'base64']),
  size: z.number().optional(),
  /** How many characters the whole file has. */
  length: z.number().optional(),
})
export type RepositoryFileContent = z.output<typeof repositoryFileContentSchema>

export const gitlabBranchSchema = z.object({
  name: z.string(),
  default: z.boolean().optional(),
  webUrl: z.string().optional(),
})
export type GitLabBranch = z.output<typeof gitlabBranchSchema>

export const gitlabRepositoryTreeInputSchema = z.object({
  projectId: z.string(),
  ref: z.string(),
  /** The root folder when absent. */
  path: z.string().optional(),
})

export const gitlabRepositoryFileInputSchema = z.object({
  projectId: z.string(),
  ref: z.string(),
  path: z.string(),
})
