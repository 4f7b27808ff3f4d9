import type { AtlassianSite } from '../atlassian/startAtlassianSite'
import type { GitLabSite } from '../gitlab/startGitLabSite'
import type { SpeechServices } from '../speech/speechServices'
import type { Reply } from '../support/site/interceptions'
import type { ReceivedRequest, ServedSite } from '../support/site/serveSite'
import type { SetupStore } from './SetupStore'

export type AskedRequest = ReceivedRequest

export interface CloudDevice {
  id: string
  installationId: string
  label: string
  platform: string
}

/** A sign-in that waits for somebody in the browser. */
export interface Authorization {
  deviceCode: string
  userCode: string
  /** Which desktop asks; nobody can approve a request before it has said so. */
  label?: string
  answer?: 'approve' | 'deny'
  expiresAt: number
}

export interface Session {
  /** Absent until the desktop has told which one it is. */
  device?: CloudDevice
  expiresAt: number
}

/** What the account has connected, and which workspace may read with it. */
export interface CloudConnection {
  id: string
  workspaceId: string
  capability: string
  displayName: string
  status: string
  selected: boolean
  resource: {
    id: string
    externalId: string
    resourceType: string
    displayName: string
    url: string | null
    status: string
    grant: { providerId: string; status: string }
  }
  /** Makes a token good at the service, and tells where to use it. */
  lend(token: string): { apiBase: string; webBase: string }
}

/** Everything that may be changed while the cloud runs. */
export interface CloudData {
  user: { id: string; email: string; name?: string }
  /** What whoever looks at the approval page answers; without it, the page has buttons. */
  approval?: 'approve' | 'deny'
  /** How long a code waits for its answer, a session lasts, and a lease. */
  codeSeconds: number
  sessionSeconds: number
  leaseSeconds: number
  /** How often a desktop may ask whether it was approved. */
  pollSeconds: number
  connections: CloudConnection[]
  /** The services that the cloud gets its speech from. */
  speech?: SpeechServices
}

export interface Cloud extends CloudData, ServedSite<AskedRequest, Promise<Reply>> {
  /** The settings that lead the application here. */
  env: Record<string, string>
  /** The sign-ins that wait for an answer, by device code. */
  authorizations: Map<string, Authorization>
  /** The open sessions, by access token. */
  sessions: Map<string, Session>
  devices: CloudDevice[]
  /** Answers that cost money, by the key that they were asked for under. */
  paid: Map<string, Reply>
  setup: SetupStore
  /** Connects the account to a site and lets a cloud workspace read from it. */
  connectJira(workspaceId: string, site: AtlassianSite): CloudConnection[]
  connectGitLab(workspaceId: string, site: GitLabSite): CloudConnection
}

export type Route = (cloud: Cloud, asked: AskedRequest) => Reply | Promise<Reply>
export type Routes = Record<string, Route>
