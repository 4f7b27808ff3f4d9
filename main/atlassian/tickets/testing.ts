/*
 * Sets up the state that ticket tests start from: a connected test site and a store that already
 * holds its projects, people, statuses and tickets. The issues are added to the site and read back
 * through the Jira client, so the stored tickets have the form that real reading gives them.
 */
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { SiteIssue } from '../../../test/atlassian/siteData'
import { upsertProjects } from '../../store/jira/jiraProjects'
import { upsertStatuses } from '../../store/jira/jiraStatuses'
import { upsertUsers } from '../../store/jira/jiraUsers'
import { upsertTickets } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { listJiraProjects } from '../jira/projects'
import { getJiraTicket } from '../jira/tickets'
import { usersFromTickets } from '../jira/usersOf'
import { type ConnectedSite, connectTestWorkspace } from '../testing'

export interface MirroredSite extends ConnectedSite {
  tickets: Ticket[]
}

/** Opens a new store that mirrors a new site with these issues. */
export async function mirrorTestSite(issues: Partial<SiteIssue>[]): Promise<MirroredSite> {
  openTestStore()
  const connected = await connectTestWorkspace()
  const { site, connection, jira } = connected
  const tickets: Ticket[] = []
  // Goes one by one, so the tickets are in the order of the given issues.
  for (const issue of issues) tickets.push(await getJiraTicket(jira, site.addIssue(issue).key))
  upsertProjects(connection.id, await listJiraProjects(jira))
  upsertUsers(connection.id, usersFromTickets(tickets))
  for (const { projectId, status } of tickets) upsertStatuses(connection.id, projectId, [status])
  upsertTickets(connection.id, tickets)
  // Forgets the requests made during setup, so a test sees only its own.
  site.requests = []
  return { ...connected, tickets }
}
