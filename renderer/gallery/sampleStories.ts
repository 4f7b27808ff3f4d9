/*
 * Holds the hand-written stories and the statuses they may be in, as raw material for sample
 * tickets. A story names its status by key and its assignee by a reference to one of the shared
 * sample people, so filtering by person id works across the samples. Optional fields are left out
 * on purpose in some stories, which gives views both full and sparse tickets to lay out.
 */
import type { Person, Ticket, TicketPriority } from '../../shared/jira/jiraTickets'
import { samplePeople } from './samplePeople'

/**
 * Taken by position, so reordering samplePeople hands the stories to other people without a type
 * error.
 */
const [ines, tomasz, priya, oluwaseun, mette, jonas, mei] = samplePeople

/**
 * 'doing', 'review' and 'qa' share the category 'in_progress', so only the id or name tells them
 * apart. 'as const' keeps the keys and values literal, while 'satisfies' still checks each entry
 * against the status of a ticket. Each id equals its key; the standup sample compares against
 * 'doing', so renaming that id changes the earlier status it shows.
 */
export const sampleStatuses = {
  todo: { id: 'todo', name: 'To Do', category: 'todo' },
  doing: { id: 'doing', name: 'In Progress', category: 'in_progress' },
  review: { id: 'review', name: 'In Review', category: 'in_progress' },
  qa: { id: 'qa', name: 'Ready for QA', category: 'in_progress' },
  done: { id: 'done', name: 'Done', category: 'done' },
} as const satisfies Record<string, Ticket['status']>

interface Story {
  title: string
  /**
   * A key rather than a status object, so a misspelt status fails to compile.
   */
  status: keyof typeof sampleStatuses
  /**
   * Absent means that nobody has taken the story, as with the one about the retry policy.
   */
  assignee?: Person
  priority?: TicketPriority
  /** How many comments it has; none when absent. */
  commentCount?: number
  /**
   * Required, unlike most fields here, so sums over a sprint need no fallback: the stories of
   * sprint 42 come to 50 points, 9 of them done.
   */
  storyPoints: number
  /** The number of its sprint. */
  sprint?: number
  /**
   * Markdown; line breaks are written as \n, and the first story uses them for a heading and a
   * numbered step.
   */
  description?: string
}

/**
 * Nineteen stories: 14 in sprint 42, two in sprint 43 and three in none. Four are done, all of
 * them in sprint 42. Three have no assignee, and the one about merchant e-mails also lacks a
 * priority, comments and a description, which makes it the barest case. Titles range from short
 * ones to some that are likely to wrap or be cut off in a narrow column. Keep at least one story
 * for each status and each absent field when editing, or the views lose that case.
 */
export const sampleStories: Story[] = [
  {
    title: 'Refund webhook is retried after a 409 and credits the customer twice',
    status: 'review',
    assignee: ines,
    priority: 'highest',
    commentCount: 14,
    storyPoints: 5,
    sprint: 42,
    description:
      'When the ledger answers **409** the refund worker treats it as a transport failure and posts the refund again.\n\n## Steps\n1. Refund a captured payment in full.',
  },
  {
    title: 'Move card tokenisation to the new vault region before the April key rotation',
    status: 'doing',
    assignee: tomasz,
    priority: 'high',
    commentCount: 6,
    storyPoints: 8,
    sprint: 42,
    description: 'The old region stops accepting writes on 2 April. Keep reads for 30 days.',
  },
  {
    title: 'Settlement report drops the last row when a batch ends on a bank holiday',
    status: 'doing',
    assignee: ines,
    priority: 'high',
    commentCount: 3,
    storyPoints: 3,
    sprint: 42,
    description:
      'Batches that close on a holiday are dated to the next business day but filtered by the old date.',
  },
  {
    title: 'Show the merchant which of the three payout checks failed',
    status: 'review',
    assignee: priya,
    priority: 'medium',
    commentCount: 9,
    storyPoints: 5,
    sprint: 42,
    description: 'Today the page only says that the payout is on hold.',
  },
  {
    title: 'Idempotency keys expire after 24 h, chargebacks arrive after 72 h',
    status: 'todo',
    assignee: oluwaseun,
    priority: 'high',
    commentCount: 2,
    storyPoints: 5,
    sprint: 42,
    description: 'Keep them as long as a chargeback may come.',
  },
  {
    title: 'Split the reconciliation job by currency',
    status: 'qa',
    assignee: mette,
    priority: 'medium',
    commentCount: 4,
    storyPoints: 5,
    sprint: 42,
    description: 'One slow currency delays all of them.',
  },
  {
    title: 'Document the retry policy of the payout API',
    status: 'todo',
    priority: 'low',
    storyPoints: 1,
    sprint: 42,
  },
  {
    title: 'Ledger export times out above 250,000 entries',
    status: 'doing',
    assignee: jonas,
    priority: 'medium',
    commentCount: 7,
    storyPoints: 5,
    sprint: 42,
    description: 'Stream the export and page by entry id.',
  },
  {
    title: 'SEPA instant: handle the 10-second rejection window',
    status: 'todo',
    assignee: mei,
    priority: 'medium',
    commentCount: 1,
    storyPoints: 8,
    sprint: 43,
    description: 'The bank may reject up to ten seconds after accepting.',
  },
  {
    title: 'Remove the legacy card form from the hosted checkout',
    status: 'done',
    assignee: priya,
    priority: 'low',
    commentCount: 5,
    storyPoints: 3,
    sprint: 42,
  },
  {
    title: 'Alert when the fraud score service answers slower than 400 ms for five minutes',
    status: 'qa',
    assignee: jonas,
    priority: 'medium',
    storyPoints: 2,
    sprint: 42,
    description: 'The 95th percentile, not the mean.',
  },
  {
    title: 'Round half-even in the fee calculator',
    status: 'done',
    assignee: mei,
    priority: 'high',
    commentCount: 11,
    storyPoints: 2,
    sprint: 42,
    description: 'Finance signed off the rounding table on Monday.',
  },
  {
    title: 'Bank account verification fails for IBANs with a leading space',
    status: 'done',
    assignee: oluwaseun,
    priority: 'medium',
    commentCount: 2,
    storyPoints: 1,
    sprint: 42,
  },
  {
    title: 'Rename “transaction” to “payment” in merchant e-mails',
    status: 'todo',
    storyPoints: 1,
    sprint: 43,
  },
  {
    title: 'Partial captures leave a stray authorisation of one cent',
    status: 'review',
    assignee: tomasz,
    priority: 'lowest',
    commentCount: 3,
    storyPoints: 2,
    sprint: 42,
    description: 'Only for currencies without minor units.',
  },
  {
    title: 'Weekly payout summary for merchants on the annual plan',
    status: 'todo',
    assignee: mette,
    priority: 'low',
    commentCount: 1,
    storyPoints: 3,
  },
  {
    title: 'Dispute evidence upload accepts files it cannot send on',
    status: 'done',
    assignee: ines,
    priority: 'medium',
    commentCount: 8,
    storyPoints: 3,
    sprint: 42,
    description: 'The network takes PDF and JPEG up to 4 MB.',
  },
  {
    title: 'Let finance close a month while late refunds still arrive',
    status: 'todo',
    priority: 'medium',
    commentCount: 2,
    storyPoints: 8,
  },
  {
    title: 'Ask for the tax number only where the country needs one',
    status: 'todo',
    assignee: priya,
    priority: 'low',
    storyPoints: 2,
  },
]
