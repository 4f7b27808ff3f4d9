import { z } from 'zod'
import { noInput } from '../noInput'
import { request } from '../request'

export const connectionSummarySchema = z.object({
  id: z.string(),
  quartzmillWorkspaceId: z.string(),
  providerId: z.string(),
  displayName: z.string(),
  atlassianSiteId: z.string().optional(),
  baseUrl: z.string().optional(),
  accountEmail: z.string().optional(),
  status: z.enum(['disconnected', 'connecting', 'connected', 'error']),
  /** Its credentials were refused or are no longer here: until a request succeeds, nothing can be read or written. */
  accessLost: z.boolean().optional(),
  /** Its credentials are forgotten when the application closes, for want of a key store that could protect them. */
  isForSession: z.boolean().optional(),
  lastSyncedAt: z.string().optional(),
  /** Absent where nothing is stored: the provider is listed, but was never connected. */
  authMode: z.enum(['local', 'cloud']).optional(),
  cloudConnectionId: z.string().optional(),
  /** The id that a site had until it was connected anew: those of its tickets and sprints began with it. */
  formerId: z.string().optional(),
})
export type ConnectionSummary = z.output<typeof connectionSummarySchema>

export const connectionRequests = {
  connectionsList: request('connections:list', 'listConnections', noInput, connectionSummarySchema.array()),
}
