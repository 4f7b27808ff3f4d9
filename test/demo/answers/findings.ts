/*
 * Describes the JSON that the tools return and counts days for the answers. The types are claims,
 * not checks: foundBy casts what it parsed, so a field that a tool leaves out shows up only where
 * it is read.
 */
import { DAY_MS } from '../../../shared/dayMs'

/** What the assistant's tools find, as far as the demo's model reads it. */

export interface ListedTicket {
  key: string
  title: string
  status: string
  statusCategory: 'todo' | 'in_progress' | 'done' | 'other'
  assignee?: string
  priority?: string
  sprint?: string
  labels: string[]
}

export interface TicketDetails {
  ticket: {
    key: string
    title: string
    description: string
    status: { name: string }
    assignee?: { displayName: string }
  }
  comments?: { author: string; body: string }[]
}

export interface TicketHistory {
  ticket: { key: string }
  events: { fromStatus?: string; toStatus: string; actor?: string; createdAt: string }[]
}

export interface TicketRequests {
  ticket: { key: string }
  mergeRequests: { iid: number; title: string; state: string; url: string }[]
}

export interface FoundCommit {
  sha: string
  title: string
  author: string
  linesAdded?: number
}

/**
 * Rounds to the nearest day, so 36 hours ago counts as 2 and 11 hours ago as 0.
 */
export const daysSince = (time: string) => Math.round((Date.now() - Date.parse(time)) / DAY_MS)

export const inDays = (days: number) => (days === 1 ? '1 day' : `${days} days`)
