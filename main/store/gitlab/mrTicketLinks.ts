/*
 * Stores which merge requests belong to which tickets, one row for each pair. writeTicketLinks
 * turns the confidence into text and adds the time, and MERGED decides what a repeated link
 * changes.
 */
import type { CommitTicketLink } from '../../../shared/gitlab/gitlabCommits'
import { updateChanged } from '../updateChanged'
import { writeTicketLinks } from './writeTicketLinks'

export interface MrTicketLink extends Omit<CommitTicketLink, 'commitId' | 'linkSource'> {
  mergeRequestId: string
  linkSource: 'branch' | 'message_parse'
}

/** The confidence only ever rises. */
const MERGED = {
  jira_key: 'excluded.jira_key',
  confidence: `CASE WHEN CAST(excluded.confidence AS REAL) > CAST(confidence AS REAL)
                    THEN excluded.confidence ELSE confidence END`,
}

/**
 * The link source and creation time aren't in MERGED, so they aren't among the columns named for a
 * repeated link.
 */
const UPSERT_LINK = `
  INSERT INTO mr_ticket_links (id, merge_request_id, ticket_id, jira_key, link_source, confidence, created_at)
  VALUES (@id, @mergeRequestId, @ticketId, @jiraKey, @linkSource, @confidence, @now)
  ON CONFLICT (merge_request_id, ticket_id) ${updateChanged(MERGED)}`

export function upsertMrTicketLinks(links: readonly MrTicketLink[]): void {
  if (links.length) writeTicketLinks(UPSERT_LINK, links)
}
