/*
 * Checks how a typed site address becomes an origin, and what a connection test reports for each
 * kind of reply. The replies come from a local server, so that real requests are sent and can be
 * counted afterwards.
 */
import { expect, test } from 'vitest'
import { type ServedReply, serveReplies } from '../../../test/support/serveReplies'
import { createJiraConnection, normalizeJiraBaseUrl, testJiraConnection } from './jiraConnection'

test.each([
  [' quartz.atlassian.net// ', 'https://quartz.atlassian.net'],
  ['HTTPS://quartz.atlassian.net/jira/your-work', 'https://quartz.atlassian.net'],
  ['http://localhost:8080/jira', 'http://localhost:8080'],
])('finds the site of %s', (typed, origin) => expect(normalizeJiraBaseUrl(typed)).toBe(origin))

test('refuses a site that would be sent the token in the clear', () => {
  expect(() => normalizeJiraBaseUrl('http://quartz.atlassian.net')).toThrow('Jira site must use HTTPS.')
})

const robin = { displayName: 'Robin Ferrer', emailAddress: 'robin.ferrer@example.com' }

// A case has either an `error` or the two names. A text needs to be only a part of the message,
// while the pattern for a mistyped site fixes its beginning and leaves the port open.
test.each<{
  name: string
  reply: ServedReply
  error?: string | RegExp
  displayName?: string
  accountEmail?: string
}>([
  {
    name: 'names the connection after the account',
    reply: { body: robin },
    displayName: 'Jira - Robin Ferrer',
    accountEmail: 'robin.ferrer@example.com',
  },
  {
    name: 'makes do with an account that shows nothing of itself',
    reply: { body: { emailAddress: '' } },
    displayName: 'Jira - localhost',
    accountEmail: 'robin@example.com',
  },
  {
    name: 'tells a login or a proxy in its place',
    reply: { body: '<html>' },
    error: 'Jira answered with a web page instead of data.',
  },
  { name: 'tells a mistyped site', reply: { status: 404 }, error: /^There is no Jira at localhost/ },
  {
    name: 'follows no redirect',
    reply: { status: 302, headers: { location: 'https://id.atlassian.com/login' } },
    error: 'Jira connection test failed with HTTP 302.',
  },
  { name: 'tells wrong credentials', reply: { status: 401 }, error: 'Jira rejected those credentials.' },
  {
    name: 'tells any other failure, and asks no second time',
    reply: { status: 503 },
    error: 'Jira connection test failed with HTTP 503.',
  },
])('$name', async ({ reply, error, displayName, accountEmail }) => {
  // The second reply stands ready for a repeated request, so that a second try would find an
  // account instead of failing unnoticed.
  const { url, asked } = await serveReplies([reply, { body: robin }])
  // The expected names and messages say "localhost", which is also a host that may be asked over
  // plain HTTP.
  const site = url.replace('127.0.0.1', 'localhost')
  const input = { site: `${site}/`, email: 'robin@example.com', apiToken: 'robin-token' }
  const tested = testJiraConnection(input)
  if (error) await expect(tested).rejects.toThrow(error)
  else {
    // The slash that was typed after the site is gone from `baseUrl`, and the site id is the host
    // name without its port.
    const expected = { baseUrl: site, atlassianSiteId: 'localhost', displayName, accountEmail }
    expect(await tested).toEqual(expected)
    // Awaiting `tested` again gives the same result without another request. The new record is
    // matched only in part, since its id is random.
    expect(createJiraConnection(input, await tested)).toMatchObject({ ...expected, status: 'connected' })
  }
  // Holds for success and failure alike: one request in all, with the email and token as Basic
  // credentials.
  expect(asked.map(({ path, headers }) => [path, headers.authorization])).toEqual([
    ['/rest/api/3/myself', `Basic ${btoa('robin@example.com:robin-token')}`],
  ])
})
