/*
 * Checks which workspace a request through the bridge ends up in while the page and the back end
 * disagree about the current one. What counts is the workspace last named by showsWorkspace,
 * unless the request names its own.
 */
import { expect, test } from 'vitest'
import { connectTestWorkspace } from '../../main/atlassian/testing'
import { listConnectionsFromDb } from '../../main/store/connections/connections'
import { openTestStore } from '../../main/store/testing/openTestStore'
import { openBridge } from './openBridge'

test('what is asked belongs to the workspace that the page shows, whichever is shown by then', async () => {
  openTestStore()
  const bridge = await openBridge()
  const home = (await bridge.bootstrap()).activeWorkspace.id
  bridge.showsWorkspace(home)
  await connectTestWorkspace()
  const client = (await bridge.createWorkspace({ name: 'Client' })).activeWorkspace.id
  const { connection } = await connectTestWorkspace()
  const connected = () => listConnectionsFromDb().map(({ quartzmillWorkspaceId }) => quartzmillWorkspaceId)
  expect(connected().sort()).toEqual([client, home].sort())

  // The page has not drawn the new workspace yet.
  await bridge.disconnectJira()
  // The client workspace is already active, but the page last named home, so home lost its
  // connection.
  expect(connected()).toEqual([client])
  expect(await bridge.inWorkspace(client).listConnections()).toContainEqual(
    expect.objectContaining({ id: connection.id }),
  )

  // Without an argument this holds on to the workspace shown now, home. The switch on the next
  // line does not move it, so "p1" is saved for home.
  const lastWords = bridge.inWorkspace()
  bridge.showsWorkspace(client)
  await lastWords.setActiveSpaces({ activeJiraSpaceId: 'p1' })
  expect((await bridge.bootstrap()).preferences.activeJiraSpaceId).toBeUndefined()
  expect((await bridge.setActiveWorkspace(home)).preferences.activeJiraSpaceId).toBe('p1')
})
