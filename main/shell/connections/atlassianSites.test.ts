/*
 * Connects Jira sites under two Atlassian names and checks how a token is used and when two names
 * mean one site. A token with scopes has to go through the gateway and does without Confluence,
 * while one without scopes goes to the site itself. Mirrored tickets stay when the new name
 * belongs to the earlier site, and are dropped when it doesn't.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { connectionRequests } from '../../../shared/connections/connections'
import { jiraRequests } from '../../../shared/jira/jira'
import type { SiteSettings } from '../../../test/atlassian/site'
import { startAtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import { standInFor } from '../../../test/support/standInFor'
import { createConfluenceDraftPage } from '../../atlassian/confluence/createDraftPage'
import { requireConnectedJiraRead } from '../../atlassian/readAccess'
import { openTestStore } from '../../store/testing/openTestStore'
import { ask } from '../testing'

const SCOPES = [
  ...['read:jira-user', 'read:jira-work', 'write:jira-work', 'write:issue:jira-software'],
  ...['read:board-scope:jira-software', 'read:board-scope.admin:jira-software', 'read:sprint:jira-software'],
]
const { jiraConnect, jiraSync, jiraListTickets, jiraAddComment, jiraRankTicket } = jiraRequests

beforeEach(() => void openTestStore())

/** Two names of Atlassian's, each with its own stand-in; all of their accounts, projects and issues are the same. */
async function serveSites() {
  const site = await startAtlassianSite()
  const other = await startAtlassianSite({ issues: site.issues })
  onTestFinished(async () => void (await Promise.all([site.stop(), other.stop()])))
  standInFor(['quartz.atlassian.net', 'api.atlassian.com'], site.url)
  standInFor(['other.atlassian.net'], other.url)
  site.addIssue()
  site.addIssue()
  const { email, apiToken } = site.account
  const connect = (name: string) =>
    // The token was pasted with the blank behind it.
    ask(jiraConnect, { site: `${name}.atlassian.net`, email, apiToken: `${apiToken} ` })
  return { site, other, connect }
}

test('with a token with scopes all of Jira is read and written at the gateway, and Confluence is left out', async () => {
  const { site, connect } = await serveSites()
  site.account.scopes = SCOPES
  // Although the token works at the gateway, the connection keeps the site's own address. The
  // tickets' links below start with it.
  expect(await connect('quartz')).toMatchObject({ baseUrl: 'https://quartz.atlassian.net' })

  // Forgets the requests made while connecting, so that the check below covers only the sync, the
  // comment and the ranking.
  site.requests = []
  const synced = await ask(jiraSync, { includeConfluence: true })
  // Confluence comes back empty, with neither an error nor a warning: it was left out, it didn't
  // fail.
  expect(synced).toMatchObject({ ticketsSynced: 2, sprintsSynced: 1, confluence: { docs: [] } })
  expect([synced.warnings, synced.confluenceError]).toEqual([undefined, undefined])
  const [first, second] = await ask(jiraListTickets)
  expect(first?.source.url).toMatch(/^https:\/\/quartz\.atlassian\.net\/browse\/QM-/)
  await ask(jiraAddComment, { ticketId: first!.id, body: 'Written' })
  await ask(jiraRankTicket, { ticketId: first!.id, beforeTicketId: second!.id })
  // Lists the requests that went past the gateway or to another cloud id, so a failure shows which
  // ones they were.
  expect(site.requests.filter(({ gateway }) => gateway !== site.settings.cloudId)).toEqual([])
  await expect(
    createConfluenceDraftPage(await requireConnectedJiraRead(''), { title: 'Plan', bodyMarkdown: '' }),
  ).rejects.toThrow('Confluence needs an API token without scopes.')

  // A missing scope says nothing against the token.
  site.account.scopes = SCOPES.filter(scope => !scope.includes('board-scope:'))
  // The filter takes away read:board-scope:jira-software alone. The admin scope stays, since a dot
  // and not a colon follows its "board-scope". The sync still finishes and only warns.
  const { warnings } = await ask(jiraSync, {})
  expect(warnings?.[0]).toMatch(
    /^QM: board\/sprint sync failed: The Jira API token lacks a scope\. .*read:board/,
  )
  expect((await ask(connectionRequests.connectionsList))[0]?.accessLost).toBeUndefined()
  // An empty list is a token with scopes that has none of those needed. Undefined, further down,
  // is a token without scopes.
  site.account.scopes = []
  await expect(connect('quartz')).rejects.toThrow(
    'The Jira API token lacks a scope. Make one with read:jira-user',
  )
  // With the gateway broken, nothing can tell that the token has scopes, so the user gets the
  // general refusal. The returned function ends the outage.
  const reachGateway = site.on(({ gateway }) => gateway !== undefined, 'break')
  await expect(connect('quartz')).rejects.toThrow('Jira rejected those credentials.')
  reachGateway()

  site.account.scopes = undefined
  await connect('quartz')
  site.requests = []
  await ask(jiraSync, {})
  expect(site.requests.some(({ gateway }) => gateway)).toBe(false)
})

test.each<{ name: string; settings?: Partial<SiteSettings>; otherId?: string; isKept: boolean }>([
  {
    name: 'redirects there',
    settings: { movedTo: 'https://other.atlassian.net' },
    otherId: '2',
    isKept: true,
  },
  { name: 'is the same by its id', isKept: true },
  { name: 'is another one', otherId: '2', isKept: false },
])('what is mirrored stays when the earlier site $name: $isKept', async ({ settings, otherId, isKept }) => {
  const { site, other, connect } = await serveSites()
  const { id } = await connect('quartz')
  await ask(jiraSync, {})
  Object.assign(site.settings, settings)
  if (otherId) other.settings.cloudId = otherId
  // A move isn't followed silently: both a sync and a new attempt under the old name say where the
  // site has gone.
  if (settings) {
    const moved = 'This Jira site has moved to other.atlassian.net. Connect it again.'
    await expect(ask(jiraSync, {})).rejects.toThrow(moved)
    await expect(connect('quartz')).rejects.toThrow(moved)
  }
  const connected = await connect('other')
  expect(connected).toMatchObject({ baseUrl: 'https://other.atlassian.net' })
  expect(connected.id === id).toBe(isKept)
  // No sync has run since the new connection, so two tickets can only be the ones mirrored before.
  expect(await ask(jiraListTickets)).toHaveLength(isKept ? 2 : 0)
})

test('what was chosen finds a renamed site again that was disconnected meanwhile', async () => {
  const { connect } = await serveSites()
  const { id } = await connect('quartz')
  await ask(jiraRequests.jiraDisconnect)
  // The disconnected connection is gone and its id isn't used again. The new one names it as
  // formerId instead.
  expect(await connect('other')).toMatchObject({ formerId: id })
})
