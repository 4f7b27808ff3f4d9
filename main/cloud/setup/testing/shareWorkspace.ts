/*
 * Lets a desk create a workspace and put it in the cloud, and a laptop of the same account fetch
 * it by its first sync. `sendsNothing` then serves to show that computers have come to rest.
 */
import { expect } from 'vitest'
import type { Cloud } from '../../../../test/cloud/cloud'
import { openAccount, sentTo } from './openAccount'
import type { Computer } from './openComputer'

export const team = {
  name: 'Harbour',
  gitlabProjectIds: [],
  activityWindowHours: 24,
  audioEnabled: true,
  transcriptionEnabled: false,
}

/** Two computers that share the workspace "Ferries". */
export async function shareWorkspace() {
  const { cloud, signIn, signInOn } = await openAccount()
  const desk = await signIn('Desk')
  const { id } = desk.createWorkspaceInDb(desk.database, 'Ferries')
  await desk.client.adoptWorkspace({ workspaceId: id, mode: 'create' })
  const laptop = await signIn('Laptop')
  await laptop.client.syncNow()
  const cloudId = desk.findCloudWorkspaceId(desk.database, id)!
  return { cloud, signIn, signInOn, desk, laptop, id, cloudId }
}

/** Syncs each of them, and holds that nothing was left to send or to ask. */
export async function sendsNothing(cloud: Cloud, ...computers: Computer[]) {
  // Counted first, so that what was pushed during the set-up and the test itself does not matter
  // below.
  const before = sentTo(cloud).length
  for (const { client } of computers)
    expect(await client.syncNow()).toMatchObject({ status: 'idle', pendingOperations: 0, conflicts: [] })
  expect(sentTo(cloud).slice(before)).toEqual([])
}
