import { DAY_MS } from '../../shared/dayMs'
import type { Board, Sprint } from '../../shared/jira/jiraProjects'
import type { Person, Ticket, TicketPriority } from '../../shared/jira/jiraTickets'
import { sampleTicket } from '../model/testing/sampleTicket'

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString()
const source = { providerId: 'jira', externalId: '1', url: 'https://northgate.example' }

export const samplePeople = [
  'Ines Carvalho',
  'Tomasz Wrona',
  'Priya Raghunathan',
  'Oluwaseun Adebayo-Whitcombe',
  'Mette Lindqvist',
  'Jonas Falk',
  'Mei-Ling Tan',
].map((displayName): Person => ({ id: displayName, displayName }))
const [ines, tomasz, priya, oluwaseun, mette, jonas, mei] = samplePeople

/** As long as a service takes to answer. */
export const pause = () => new Promise<void>(resolve => setTimeout(resolve, 900))

const statuses = {
  todo: { id: 'todo', name: 'To Do', category: 'todo' },
  doing: { id: 'doing', name: 'In Progress', category: 'in_progress' },
  review: { id: 'review', name: 'In Review', category: 'in_progress' },
  qa: { id: 'qa', name: 'Ready for QA', category: 'in_progress' },
  done: { id: 'done', name: 'Done', category: 'done' },
} as const satisfies Record<string, Ticket['status']>

const sprint = (number: number, state: Sprint['state'], startsIn: number, goal?: string): Sprint => ({
  id: `sprint-${number}`,
  source,
  projectId: 'pay',
  name: `PAY Sprint ${number}`,
  state,
  startsAt: daysAgo(-startsIn),
  endsAt: daysAgo(-startsIn - 11),
  goal,
})

export const sampleSprints = [
  sprint(41, 'closed', -19),
  sprint(
    42,
    'active',
    -5,
    'Settlement reports reconcile without manual fixes, and no refund is ever paid twice',
  ),
  sprint(43, 'future', 9, 'Merchants see why a payout is on hold'),
]

type Story = [
  title: string,
  status: keyof typeof statuses,
  assignee: Person | undefined,
  priority: TicketPriority | undefined,
  commentCount: number,
  storyPoints: number,
  sprint: number | undefined,
  description?: string,
]

const STORIES: Story[] = [
  [
    'Refund webhook is retried after a 409 and credits the customer twice',
    'review',
    ines,
    'highest',
    14,
    5,
    42,
    'When the ledger answers **409** the refund worker treats it as a transport failure and posts the refund again.\n\n## Steps\n1. Refund a captured payment in full.',
  ],
  [
    'Move card tokenisation to the new vault region before the April key rotation',
    'doing',
    tomasz,
    'high',
    6,
    8,
    42,
    'The old region stops accepting writes on 2 April. Keep reads for 30 days.',
  ],
  [
    'Settlement report drops the last row when a batch ends on a bank holiday',
    'doing',
    ines,
    'high',
    3,
    3,
    42,
    'Batches that close on a holiday are dated to the next business day but filtered by the old date.',
  ],
  [
    'Show the merchant which of the three payout checks failed',
    'review',
    priya,
    'medium',
    9,
    5,
    42,
    'Today the page only says that the payout is on hold.',
  ],
  [
    'Idempotency keys expire after 24 h, chargebacks arrive after 72 h',
    'todo',
    oluwaseun,
    'high',
    2,
    5,
    42,
    'Keep them as long as a chargeback may come.',
  ],
  [
    'Split the reconciliation job by currency',
    'qa',
    mette,
    'medium',
    4,
    5,
    42,
    'One slow currency delays all of them.',
  ],
  ['Document the retry policy of the payout API', 'todo', undefined, 'low', 0, 1, 42],
  [
    'Ledger export times out above 250,000 entries',
    'doing',
    jonas,
    'medium',
    7,
    5,
    42,
    'Stream the export and page by entry id.',
  ],
  [
    'SEPA instant: handle the 10-second rejection window',
    'todo',
    mei,
    'medium',
    1,
    8,
    43,
    'The bank may reject up to ten seconds after accepting.',
  ],
  ['Remove the legacy card form from the hosted checkout', 'done', priya, 'low', 5, 3, 42],
  [
    'Alert when the fraud score service answers slower than 400 ms for five minutes',
    'qa',
    jonas,
    'medium',
    0,
    2,
    42,
    'The 95th percentile, not the mean.',
  ],
  [
    'Round half-even in the fee calculator',
    'done',
    mei,
    'high',
    11,
    2,
    42,
    'Finance signed off the rounding table on Monday.',
  ],
  ['Bank account verification fails for IBANs with a leading space', 'done', oluwaseun, 'medium', 2, 1, 42],
  ['Rename “transaction” to “payment” in merchant e-mails', 'todo', undefined, undefined, 0, 1, 43],
  [
    'Partial captures leave a stray authorisation of one cent',
    'review',
    tomasz,
    'lowest',
    3,
    2,
    42,
    'Only for currencies without minor units.',
  ],
  ['Weekly payout summary for merchants on the annual plan', 'todo', mette, 'low', 1, 3, undefined],
  [
    'Dispute evidence upload accepts files it cannot send on',
    'done',
    ines,
    'medium',
    8,
    3,
    42,
    'The network takes PDF and JPEG up to 4 MB.',
  ],
  ['Let finance close a month while late refunds still arrive', 'todo', undefined, 'medium', 2, 8, undefined],
  ['Ask for the tax number only where the country needs one', 'todo', priya, 'low', 0, 2, undefined],
]

/** As many as are asked for: the stories above, told again under further keys. */
export function sampleTickets(count = STORIES.length): Ticket[] {
  return Array.from({ length: count }, (_, index) => {
    const [title, status, assignee, priority, commentCount, storyPoints, number, body = ''] =
      STORIES[index % STORIES.length]!
    const listed = index < STORIES.length ? number : undefined
    return sampleTicket({
      key: `PAY-${1482 - index + Math.max(0, count - 1482)}`,
      title,
      status: statuses[status],
      assignee,
      priority,
      commentCount,
      customFields: { storyPoints },
      sprint: listed ? { id: `sprint-${listed}`, name: `PAY Sprint ${listed}` } : undefined,
      description: { format: 'markdown', body },
      updatedAt: daysAgo(index / 4),
    })
  })
}

const column = (name: string, ...statusIds: (keyof typeof statuses)[]) => ({
  id: name,
  boardId: 'delivery',
  name,
  statusIds,
})

export const sampleBoards: Board[] = [
  {
    id: 'delivery',
    source,
    projectId: 'pay',
    name: 'Payments Core delivery',
    type: 'scrum',
    columns: [
      column('To Do', 'todo'),
      column('In Progress', 'doing'),
      column('In Review', 'review'),
      column('QA', 'qa'),
      column('Done', 'done'),
    ],
  },
  { id: 'support', source, projectId: 'pay', name: 'Support rota', type: 'kanban' },
]

/** What Jira would offer for any of them. */
export const sampleTransitions = Object.values(statuses).map(to => ({
  id: to.id,
  name: `Move to ${to.name}`,
  to,
}))
