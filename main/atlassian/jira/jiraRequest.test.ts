/*
 * Checks how access to Jira is used and refused, through the functions that read and write rather
 * than by calling the request function itself. The cases cover saved tokens, leases, missing
 * details and a sync that is cancelled midway. Each test connects a test site of its own and then
 * changes its account, its answers or their timing.
 */
import { expect, test } from 'vitest'
import { cancelWorkspaceSyncs, withJiraSyncSlot } from '../../sync/syncRegistry'
import { connectTestSite } from '../testing'
import { getJiraAccount } from './account'
import { testJiraBearerAccess } from './jiraConnection'
import { listJiraProjects } from './projects'
import { listJiraTicketPage } from './tickets'
import { addJiraComment } from './ticketWrites'

test('takes an expired token for a refusal, although Jira answers with an empty list', async () => {
  const { site, jira } = await connectTestSite()
  site.addIssue()
  // The site now expects another token than the one that the connection sends.
  site.account.apiToken = 'renewed'
  const refused = 'Jira rejected the saved credentials. Reconnect Jira and try again.'
  await expect(listJiraProjects(jira)).rejects.toThrow(refused)
  await expect(listJiraTicketPage(jira, ['QM'])).rejects.toThrow(refused)
  // The search itself was answered with HTTP 200, so the refusal can't have been told from its
  // status.
  expect(site.asked('GET /rest/api/3/project/search').map(({ status }) => status)).toEqual([200])

  // After several wrong tokens, Jira looks at none any more until the person has signed in with a browser.
  site.on(/project\/search/, (_, answer) => {
    // Status and body stay as the site gave them. The header is spread last, so that it replaces
    // one of the same name.
    const reply = answer()
    return { ...reply, headers: { ...reply.headers, 'x-seraph-loginreason': 'AUTHENTICATION_DENIED' } }
  })
  await expect(listJiraProjects(jira)).rejects.toThrow(refused)
})

test('asks for the access again before each page', async () => {
  const project = { name: 'Quartz', issueTypes: [], statusIds: [] }
  const projects = Array.from({ length: 120 }, (_, place) => ({
    ...project,
    id: String(place),
    key: `Q${place}`,
  }))
  const { site, connection } = await connectTestSite({ projects })
  // The token changes only after the site has answered, so this page still passes. A token kept
  // for the next page would be out of date, which is why `access` is a function that reads the
  // current one.
  site.on(/project\/search/, (_, answer) => {
    const reply = answer()
    site.account.apiToken = `token-${site.requests.length}`
    return reply
  })
  const access = () => site.account.apiToken!
  expect(await listJiraProjects({ connection, access })).toHaveLength(120)
  expect(site.requests).toHaveLength(3)
})

test('reads with a lease at the address that it names', async () => {
  const { site, connection, lease } = await connectTestSite()
  // Without an account email there can be no Basic credentials, so these reads succeed by the
  // lease alone.
  const withLease = { ...connection, accountEmail: undefined }
  await testJiraBearerAccess(withLease, lease('jira-read'))
  const [project] = await listJiraProjects({ connection: withLease, access: lease('jira-read') })
  expect(project?.source.url).toBe(`${site.url}/rest/api/3/project/10010`)
  site.bearerTokens.clear()
  await expect(
    testJiraBearerAccess(withLease, { ...lease('jira-read'), accessToken: 'other' }),
  ).rejects.toThrow('Jira rejected the saved credentials.')
})

test('sends nothing without an address or the right lease', async () => {
  const { site, connection, jira, lease } = await connectTestSite()
  await expect(
    getJiraAccount({ ...jira, connection: { ...connection, accountEmail: undefined } }),
  ).rejects.toThrow('Jira connection is missing its base URL or account email.')
  await expect(getJiraAccount({ connection, access: lease('confluence-read') })).rejects.toThrow(
    'The QuartzMill Cloud lease does not allow Jira reads.',
  )
  // Both calls failed before anything was sent.
  expect(site.requests).toHaveLength(0)
})

test('ends with the sync that it is part of, and with no other', async () => {
  const { site, jira } = await connectTestSite()
  site.addIssue({})
  const read = site.hold('GET /rest/api/3/myself')
  // The expectation is attached before the cancelling, so that the rejection has a handler when it
  // comes.
  const reading = expect(withJiraSyncSlot('workspace', () => getJiraAccount(jira))).rejects.toThrow(
    'Sync cancelled.',
  )
  const written = site.hold(/^POST .*comment/)
  const writing = addJiraComment(jira, 'QM-1', 'Half a page')
  // Both requests must have reached the site first, or the cancelling would not meet them under
  // way.
  await Promise.all([read.arrived, written.arrived])
  cancelWorkspaceSyncs('workspace')
  // Awaited before the held answer is released, which shows that the cancelling ended the read and
  // not a reply.
  await reading
  read.release()
  written.release()
  // The comment was sent outside the sync slot, so it still gets its answer after the workspace's
  // syncs were cancelled.
  expect((await writing)?.body.body).toBe('Half a page')
})
