import { z } from 'zod'
import { characters } from '../characters'
import { pastedKeySchema } from '../pastedKey'
import { providerSourceSchema } from '../providerSource'

/** Only the most recently active projects are listed. A list of this length may have left out others. */
export const MAX_LISTED_PROJECTS = 500

export const gitlabProjectSchema = z.object({
  id: z.string(),
  source: providerSourceSchema,
  pathWithNamespace: z.string(),
  name: z.string(),
  webUrl: z.string(),
  defaultBranch: z.string().optional(),
  visibility: z.string().optional(),
  /** A project without one can't be mirrored. */
  cloneUrlHttps: z.string().optional(),
  selected: z.boolean().optional(),
  mirrorStatus: z.enum(['none', 'cloning', 'ready', 'error']),
  mirrorError: z.string().optional(),
  /** The newest commit time known when the project was last synced: the next sync reads on from there. */
  lastSyncedAt: z.string().optional(),
  repositorySizeBytes: z.number().optional(),
})
export type GitLabProject = z.output<typeof gitlabProjectSchema>

export const gitlabConnectInputSchema = z.object({
  host: z.string().check(characters(3)),
  personalAccessToken: pastedKeySchema,
})

export const gitlabSetSelectedProjectsInputSchema = z.object({ projectIds: z.string().array() })

/** Names the one project whose mirror or branches are asked for. */
export const gitlabCloneProjectInputSchema = z.object({ projectId: z.string() })
