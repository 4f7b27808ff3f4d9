import type { Ticket } from '../../../shared/jira/jiraTickets'

/** For tests: a ticket of connection "c", numbered as Jira would and last updated on that day of March. */
export function sampleTicket(number: number, changes: Partial<Ticket> = {}): Ticket {
  const key = changes.key ?? `PAY-${number}`
  const day = `2025-03-${String(number).padStart(2, '0')}T09:00:00.000Z`
  return {
    id: `c:ticket:${number}`,
    projectId: 'c:project:1',
    source: { providerId: 'jira', externalId: String(number), url: `https://team.example/browse/${key}` },
    key,
    title: `Ticket ${number}`,
    description: { format: 'markdown', body: '' },
    status: { id: 'todo', name: 'To do', category: 'todo' },
    labels: [],
    children: [],
    customFields: { jiraProjectKey: 'PAY' },
    createdAt: day,
    updatedAt: day,
    ...changes,
  }
}
