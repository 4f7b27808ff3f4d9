/*
 * Follows one connected test workspace through refused requests and a missing token, asking for
 * the list of connections after each step. Credentials count as lost after a 401 or once the
 * secret is gone, and as good again after a successful request or a newly stored secret.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openWindows } from '../../../platform'
import { connectionRequests } from '../../../shared/connections/connections'
import { jiraRequests } from '../../../shared/jira/jira'
import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { connectTestWorkspace } from '../../atlassian/testing'
import { deleteSecrets, storeSecret } from '../../store/connections/connectionSecrets'
import { openTestStore } from '../../store/testing/openTestStore'
import { ask, testWindow } from '../testing'

// As a spy the module keeps its real functions, and only `openWindows` is given another result.
vi.mock('../../../platform', { spy: true })

const page = testWindow()
beforeEach(() => {
  openTestStore()
  vi.mocked(openWindows).mockReturnValue([page])
})

test('a connection says that its token no longer works, until a request succeeds', async () => {
  const { site, connection, apiToken } = await connectTestWorkspace()
  const lost = async () =>
    (await ask(connectionRequests.connectionsList)).flatMap(({ providerId, status, accessLost }) =>
      accessLost ? [`${providerId} ${status}`] : [],
    )
  // Failures are swallowed, since what counts is the list afterwards.
  const refresh = () => ask(jiraRequests.jiraRefreshProjects).catch(() => {})
  await refresh()
  expect(await lost()).toEqual([])

  // A refusal may be about this one request, with credentials that are good.
  const allow = site.on(/project/, 403)
  await refresh()
  expect(await lost()).toEqual([])
  allow()
  const accept = site.on(/project/, 401)
  await refresh()
  expect(await lost()).toEqual(['jira connected', 'confluence connected'])
  // The window was told too, without asking: its last message names the connection.
  expect((page.told.at(-1)!.payload as WorkspaceSyncStatus).lostConnectionIds).toEqual([connection.id])
  accept()
  await refresh()
  expect(await lost()).toEqual([])

  deleteSecrets(connection.id)
  // No request is needed to notice this. There are two entries because Confluence takes the mark
  // from Jira.
  expect(await lost()).toHaveLength(2)
  storeSecret(connection.id, 'apiToken', apiToken)
  expect(await lost()).toEqual([])
})
