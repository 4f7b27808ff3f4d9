import { expect, test } from 'vitest'
import type { Cloud } from '../../../test/cloud/cloud'
import { openTestCloud, signInDevice } from '../../../test/cloud/openTestCloud'
import { type Computer, openComputer } from './testing/openComputer'

function signIn(cloud: Cloud, label: string): Promise<Computer> {
  const { device, accessToken } = signInDevice(cloud, label)
  const headers = { authorization: `Bearer ${accessToken}` }
  return openComputer(device.id, (path, init) =>
    fetch(cloud.url + path, { ...init, headers: { ...init?.headers, ...headers } } as RequestInit),
  )
}

const team = {
  name: 'Harbour',
  gitlabProjectIds: [],
  activityWindowHours: 24,
  audioEnabled: true,
  transcriptionEnabled: false,
}

test('a team made on one computer is on the next one', async () => {
  const cloud = await openTestCloud()
  const desk = await signIn(cloud, 'Desk')
  const { id } = desk.createTeam('default', team)
  desk.setTeamMembers(id, [{ displayName: 'Ada', jiraUserId: 'j:user:ada', sortOrder: 0 }])
  desk.setPreference('default', 'theme', 'glacier')
  expect(await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })).toMatchObject({
    status: 'idle',
    pendingOperations: 0,
  })
  const laptop = await signIn(cloud, 'Laptop')
  const asked = await laptop.client.syncNow()
  expect(asked).toMatchObject({ status: 'conflict', conflicts: [{ code: 'adoption_required' }] })
  const { operationId } = asked.conflicts[0]!
  expect(await laptop.client.resolveConflict({ operationId, resolution: 'keep_cloud' })).toMatchObject({
    status: 'idle',
  })
  expect(laptop.listTeams('default')).toMatchObject([{ id, name: 'Harbour' }])
  expect(laptop.listTeamMembers(id)).toMatchObject([{ displayName: 'Ada' }])
  expect(laptop.getPreferencesFromDb('default').theme).toBe('glacier')
  const pushes = cloud.asked(/push/).length
  await desk.client.syncNow()
  await laptop.client.syncNow()
  expect(cloud.asked(/push/)).toHaveLength(pushes)
})
