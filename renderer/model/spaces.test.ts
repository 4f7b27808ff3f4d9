/*
 * Checks which Jira space is selected, given the projects, the tickets and a preferred id.
 */
import { expect, test } from 'vitest'
import type { Project } from '../../shared/jira/jiraProjects'
import type { Ticket } from '../../shared/jira/jiraTickets'
import { resolveJiraSpaceSelection } from './spaces'

const projects = ['OPS', 'API', 'WEB'].map(key => ({ id: `id-${key}`, key, name: key })) as Project[]
/**
 * Only projectId is filled in, since the choice reads nothing else of a ticket.
 */
const ticketsOf = (key: string, count: number) =>
  Array.from({ length: count }, () => ({ projectId: `id-${key}` }) as Ticket)

// In the last case WEB's tickets come first, yet API wins the tie of 10 to 10: the order of the
// options decides, not that of the tickets.
test.each([
  { name: 'keeps the preferred space', preferred: 'id-WEB', tickets: ticketsOf('OPS', 3), chosen: 'id-WEB' },
  { name: 'replaces one that is gone', preferred: 'id-OLD', tickets: ticketsOf('OPS', 3), chosen: 'id-OPS' },
  {
    name: 'takes the earlier key of two equally full spaces',
    tickets: [...ticketsOf('WEB', 10), ...ticketsOf('API', 10), ...ticketsOf('OPS', 9)],
    chosen: 'id-API',
  },
])('$name', ({ preferred, tickets, chosen }) => {
  expect(resolveJiraSpaceSelection(projects, tickets, preferred)).toBe(chosen)
})
