/*
 * Describes one ticket for the system prompt, as lines that the caller joins. What happened to the
 * ticket is read from the local store by its id. The description, the comments and the lists are
 * each cut to a limit, so that a busy ticket can't flood the prompt.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { shortenText } from '../../../shared/text/shortenText'
import { listCommitsForTicketFromDb } from '../../store/gitlab/commitTicketLinks'
import { listMergeRequestsForTicketFromDb } from '../../store/gitlab/mergeRequests'
import { listCommentsFromDb } from '../../store/jira/comments'
import { listStatusEventsForTicketFromDb } from '../../store/jira/statusEvents'
import { formatDay } from './promptDate'

const FOCUS_DESCRIPTION_CHARS = 1500
/**
 * The status history keeps its last 8 entries, commits and merge requests their first 8.
 */
const FOCUS_LIST_ITEMS = 8
const LATEST_COMMENTS = 5
const COMMENT_CHARS = 200

/** The ticket that the question is about, with what happened to it lately. */
export function buildFocusTicketSection(ticket: Ticket): string[] {
  const { id, key, title, status, priority, assignee, description } = ticket
  const facts = [
    `Status: ${status.name}`,
    ...(priority ? [`Priority: ${priority}`] : []),
    ...(assignee ? [`Assignee: ${assignee.displayName}`] : []),
  ]
  const text = shortenText(description.body.trim(), FOCUS_DESCRIPTION_CHARS)
  // Taken from the end, so these are the latest only while the store lists the oldest first. The
  // heading counts what is left: of 12 comments it says 5.
  const comments = listCommentsFromDb(id).slice(-LATEST_COMMENTS)
  return [
    '',
    `## Focus ticket: ${key} — ${title}`,
    facts.join(' · '),
    ...(text ? ['', text] : []),
    ...block(
      'Status history:',
      listStatusEventsForTicketFromDb(id)
        .slice(-FOCUS_LIST_ITEMS)
        .map(({ createdAt, fromStatus = '?', toStatus, actor }) => {
          const by = actor ? ` (${actor})` : ''
          return `- ${formatDay(createdAt)}: ${fromStatus} → ${toStatus}${by}`
        }),
    ),
    ...block(
      `Latest comments (${comments.length}):`,
      comments.map(({ author, body }) => {
        // Line breaks are folded before the cut, so each comment stays one list item and its 200
        // characters aren't spent on spacing.
        const text = body.body.trim().replace(/\s+/g, ' ')
        return `- ${author.displayName}: ${shortenText(text, COMMENT_CHARS)}`
      }),
    ),
    ...block(
      'Linked commits:',
      listCommitsForTicketFromDb(id)
        .slice(0, FOCUS_LIST_ITEMS)
        .map(commit => `- ${commit.shortSha} ${commit.title}`),
    ),
    ...block(
      'Linked merge requests:',
      listMergeRequestsForTicketFromDb(id)
        .slice(0, FOCUS_LIST_ITEMS)
        .map(request => `- !${request.iid} ${request.title} [${request.state}]`),
    ),
  ]
}

/** The lines under their heading, after an empty line. Without lines, the heading is left out as well. */
function block(heading: string, lines: readonly string[]): string[] {
  return lines.length ? ['', heading, ...lines] : []
}
