/*
 * Stores the ticket drafts of brainstorm sessions. Reads pass through rowToDraft, which parses the
 * JSON columns, cuts long texts and mends labels, so a stored row may be rougher than what callers
 * get. Creating, updating and marking end with a read through requireDraft, so they return that
 * same mended shape, and they throw if the id has no row. Dismissing deletes the row and says
 * nothing about an unknown id.
 */
import { randomUUID } from 'node:crypto'
import type { BrainstormTicketDraft, BrainstormTicketDraftPatch } from '../../../shared/assistant/brainstorm'
import { cutText } from '../../../shared/text/cutText'
import { statement } from '../database'
import { isText, readList, readTexts } from '../readList'
import { updateColumns } from '../updateColumns'
import { withoutNulls } from '../withoutNulls'

export const DRAFT_TITLE_MAX_CHARS = 255
export const DRAFT_DESCRIPTION_MAX_CHARS = 20_000

/**
 * The two lists are JSON text in the table; similar is NULL when a draft was created without
 * similar tickets.
 */
interface DraftRow extends Omit<BrainstormTicketDraft, 'labels' | 'similarTickets'> {
  labels: string
  similar: string | null
}

const SELECT_DRAFTS = `
  SELECT id, session_id AS sessionId, title, description_markdown AS descriptionMarkdown, issue_type AS issueType,
         jira_project_id AS jiraProjectId, priority_name AS priorityName, labels_json AS labels, status,
         jira_ticket_id AS jiraTicketId, jira_key AS jiraKey, similar_json AS similar, sent_at AS sentAt,
         created_at AS createdAt, updated_at AS updatedAt
  FROM brainstorm_ticket_drafts`

/** Earlier versions stored longer texts, at which the page would refuse the whole list. */
function rowToDraft({ labels, similar, ...row }: DraftRow): BrainstormTicketDraft {
  // Entries are checked one by one, so a damaged one does not cost the others. If none is left,
  // the length of 0 spreads to nothing and the property is absent.
  const similarTickets = readList(similar ?? '').filter(isTicket)
  // The row is spread first, so that the cut title and description replace the stored ones.
  return {
    ...withoutNulls(row),
    title: cutText(row.title, DRAFT_TITLE_MAX_CHARS),
    descriptionMarkdown: cutText(row.descriptionMarkdown, DRAFT_DESCRIPTION_MAX_CHARS),
    labels: readTexts(labels).map(toJiraLabel).filter(Boolean),
    ...(similarTickets.length && { similarTickets }),
  }
}

/** Jira refuses a ticket whose labels have white space inside. */
function toJiraLabel(label: string): string {
  // ' needs  review ' becomes 'needs-review'. A label of white space alone becomes empty, and
  // rowToDraft filters it out.
  return label.trim().replace(/\s+/g, '-')
}

type SimilarTicket = NonNullable<BrainstormTicketDraft['similarTickets']>[number]

function isTicket(value: unknown): value is SimilarTicket {
  // Object() makes an empty object of null or undefined, which could not be destructured; such a
  // value then fails the check instead of throwing.
  const { id, key, title } = Object(value)
  return [id, key, title].every(isText)
}

/** The session's drafts in every state, oldest first. */
export function listBrainstormDrafts(sessionId: string): BrainstormTicketDraft[] {
  return statement<DraftRow>(`${SELECT_DRAFTS} WHERE session_id = ? ORDER BY created_at, rowid`)
    .all(sessionId)
    .map(rowToDraft)
}

export function getBrainstormDraft(id: string): BrainstormTicketDraft | undefined {
  const row = statement<DraftRow>(`${SELECT_DRAFTS} WHERE id = ?`).get(id)
  return row && rowToDraft(row)
}

const INSERT_DRAFT = `
  INSERT INTO brainstorm_ticket_drafts (id, session_id, title, description_markdown, issue_type, priority_name,
                                        labels_json, similar_json, created_at, updated_at)
  VALUES (@id, @sessionId, @title, @descriptionMarkdown, @issueType, @priorityName, @labels, @similar, @now, @now)`

export type NewDraft = Pick<
  BrainstormTicketDraft,
  'sessionId' | 'title' | 'descriptionMarkdown' | 'issueType' | 'priorityName' | 'labels' | 'similarTickets'
>

export function createBrainstormDraft({
  issueType = null,
  priorityName = null,
  labels,
  similarTickets,
  ...draft
}: NewDraft): BrainstormTicketDraft {
  const id = randomUUID()
  // An issue type or priority that the caller leaves out is stored as NULL. An empty list of
  // similar tickets is stored as NULL too, while labels are written as JSON even when there are
  // none.
  statement(INSERT_DRAFT).run({
    ...draft,
    id,
    issueType,
    priorityName,
    labels: JSON.stringify(labels),
    similar: similarTickets?.length ? JSON.stringify(similarTickets) : null,
    now: new Date().toISOString(),
  })
  return requireDraft(id)
}

/**
 * Maps the fields of a patch to their columns. The Record type makes the compiler ask for an entry
 * as soon as the patch type gains a field.
 */
const COLUMNS: Record<keyof BrainstormTicketDraftPatch, string> = {
  title: 'title',
  descriptionMarkdown: 'description_markdown',
  issueType: 'issue_type',
  jiraProjectId: 'jira_project_id',
  priorityName: 'priority_name',
  labels: 'labels_json',
}

export function updateBrainstormDraft(id: string, patch: BrainstormTicketDraftPatch): BrainstormTicketDraft {
  updateColumns('brainstorm_ticket_drafts', COLUMNS, id, patch)
  return requireDraft(id)
}

export function markBrainstormDraftCreated(
  id: string,
  jiraTicketId: string,
  jiraKey: string,
): BrainstormTicketDraft {
  // The state and both Jira ids change in one statement, so no reader finds a created draft
  // without its ticket. The time of sending is cleared with them.
  statement(`
    UPDATE brainstorm_ticket_drafts
    SET status = 'created', sent_at = NULL, jira_ticket_id = @jiraTicketId, jira_key = @jiraKey, updated_at = @now
    WHERE id = @id`).run({ id, jiraTicketId, jiraKey, now: new Date().toISOString() })
  return requireDraft(id)
}

/** A ticket that was created from it stays in Jira. */
export function dismissBrainstormDraft(id: string): void {
  statement('DELETE FROM brainstorm_ticket_drafts WHERE id = ?').run(id)
}

/**
 * For callers that have just written the draft: a missing row is an error to them, whereas
 * getBrainstormDraft answers undefined.
 */
function requireDraft(id: string): BrainstormTicketDraft {
  const draft = getBrainstormDraft(id)
  if (!draft) throw new Error('Brainstorm ticket draft not found.')
  return draft
}
