import type * as site from '../support/site/interceptions'
import type { SiteData, SiteUser } from './siteData'

export interface SiteSettings {
  sprintFieldId: string
  storyPointsFieldId: string
  /** "/rest/agile/1.0" still lists the issues of boards and sprints. "/rest/software/1.0" does in any case. */
  agileIssueLists: boolean
  bulkChangelog: boolean
  /** The share of tickets that a search leaves out, as Jira's does under load. Each search leaves out others. */
  forgets: number
  /** The site's id, which stays the same when the site is renamed. */
  cloudId: string
  /** The site's address since it was renamed: whatever is asked for under the old one is redirected. */
  movedTo?: string
  /** Without it there are no boards, sprints and ranks: lists of them are refused with 403, searches with 400. */
  jiraSoftware: boolean
  /** Requests allowed in a window; beyond them 429 until it ends. No limit and no such headers when absent. */
  rateLimit?: { requests: number; windowMs: number }
}

/** What the answers are made from. */
export interface Site extends SiteData {
  url: string
  settings: SiteSettings
  /** Bearer tokens that the site accepts, each with the account it stands for. */
  bearerTokens: Map<string, string>
  now(): number
  newId(): string
}

/** One request on its way to an answer. */
export interface Call {
  site: Site
  /** Absent for an anonymous caller, which someone with an expired token is too. */
  caller?: SiteUser
  params: Record<string, string>
  query: URLSearchParams
  body: Record<string, unknown>
}

export interface Answer {
  status?: number
  headers?: Record<string, string>
  body?: unknown
}

export type Handler = (call: Call) => Answer

/** What answers each method and path, such as "GET /rest/api/3/issue/{key}". */
export type Routes = Record<string, Handler>

export interface AskedRequest extends site.AskedRequest {
  body: Record<string, unknown>
  /** The id of the site, where the request came by Atlassian's gateway. */
  gateway?: string
}
