import type { IncomingHttpHeaders } from 'node:http'
import type * as site from '../support/site/interceptions'
import type { GitLabData, GitLabUser } from './siteData'

/** What the answers are made from. */
export interface Site extends GitLabData {
  url: string
  /** Where the bare repositories lie, each named after its project's id. */
  folder: string
  settings: SiteSettings
  /** Bearer tokens that the site accepts, each with the id of the account it stands for. */
  bearerTokens: Map<string, number>
  now(): number
}

export interface SiteSettings {
  /** Listings of members that GitLab answers within a minute. */
  memberCallsPerMinute: number
}

/** One request on its way to an answer. */
export interface Call {
  site: Site
  /** Absent for someone without a token; a wrong one never gets this far. */
  caller?: GitLabUser
  method: string
  path: string
  /** Values of the placeholders in the route, decoded. */
  params: Record<string, string>
  query: URLSearchParams
  headers: IncomingHttpHeaders
  body: Buffer
}

export interface Answer {
  status?: number
  headers?: Record<string, string>
  /** Text and bytes as they are, anything else as JSON. */
  body?: unknown
}

export type Handler = (call: Call) => Answer | Promise<Answer>

/** What answers each method and path, such as "GET /api/v4/projects/{project}". */
export type Routes = Record<string, Handler>

export interface AskedRequest extends site.AskedRequest {
  /** The path as it was sent: that of a project is one part of it, with "%2F" between the groups. */
  path: string
  /** The token that it showed, in whichever way. */
  token?: string
}
