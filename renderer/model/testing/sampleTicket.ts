import type { Ticket } from '../../../shared/jira/jiraTickets'

/** A ticket for tests: only what a case is about needs to be said. */
export function sampleTicket(fields: Partial<Ticket> & Pick<Ticket, 'key'>): Ticket {
  return {
    id: fields.key,
    projectId: 'pay',
    source: { providerId: 'jira', externalId: fields.key, url: '' },
    title: '',
    description: { format: 'markdown', body: '' },
    status: { id: 'todo', name: 'To Do', category: 'todo' },
    labels: [],
    children: [],
    customFields: {},
    createdAt: '2026-03-01T08:00:00.000Z',
    updatedAt: '2026-03-01T08:00:00.000Z',
    ...fields,
  }
}
