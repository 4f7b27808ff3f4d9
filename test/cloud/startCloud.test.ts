/*
 * Lets two signed-in devices push and pull one setup over HTTP against a test cloud. Each write
 * names the revision its sender last knew, and the cloud refuses it when that is out of date. The
 * steps build on each other: the revisions and pages checked at the end come from the pushes
 * before them.
 */
import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import {
  type CloudSetupOperation,
  cloudSetupPullResponseSchema,
  cloudSetupPushResponseSchema,
} from '../../shared/cloud/cloudSetupChanges'
import { openTestCloud, signInDevice } from './openTestCloud'

test('keeps a setup for two desktops, and lets neither overwrite what it has not seen', async () => {
  const cloud = await openTestCloud()
  const desktop = (label: string) => {
    const { device, accessToken } = signInDevice(cloud, label)
    const headers = { authorization: `Bearer ${accessToken}` }
    return {
      async push(...operations: Partial<CloudSetupOperation>[]) {
        // The given values are spread last, so they win over the defaults. Each operation gets an
        // id of its own.
        const sent = operations.map(values => ({ operationId: randomUUID(), action: 'upsert', ...values }))
        const body = JSON.stringify({ schemaVersion: 2, deviceId: device.id, operations: sent })
        const reply = await fetch(`${cloud.url}/api/sync/v2/push`, { method: 'POST', headers, body })
        return cloudSetupPushResponseSchema.parse(await reply.json()).results
      },
      async pull(since = '0') {
        const query = new URLSearchParams({ schemaVersion: '2', deviceId: device.id, since })
        const reply = await fetch(`${cloud.url}/api/sync/v2/pull?${query}`, { headers })
        return cloudSetupPullResponseSchema.parse(await reply.json())
      },
    }
  }
  const desk = desktop('Desk')
  const laptop = desktop('Laptop')

  const workspace = {
    adoption: 'create' as const,
    name: 'Ferries',
    slug: 'ferries',
    icon: null,
    sortOrder: 0,
  }
  const [created] = await desk.push({
    entityType: 'workspace',
    entityId: 'default',
    expectedRevision: 0,
    data: workspace,
  })
  const { workspaceId } = created as { workspaceId: string }
  const theme = (value: string, expectedRevision: number) => ({
    entityType: 'preference' as const,
    entityId: 'theme',
    workspaceId,
    expectedRevision,
    data: { value },
  })
  // This write makes revision 1. The laptop still expects 0 and is told of the conflict; once it
  // names 1, its value is applied as revision 2.
  await desk.push(theme('void', 0))
  expect(await laptop.push(theme('glacier', 0))).toMatchObject([
    { status: 'conflict', conflict: { currentRevision: 1 } },
  ])
  expect(await laptop.push(theme('glacier', 1))).toMatchObject([{ status: 'applied', revision: 2 }])

  // Three writes were accepted: the workspace and two of the theme. With two to a page, the last
  // one is left for the second pull.
  cloud.setup.pageSize = 2
  const first = await desk.pull()
  expect(first.changes.map(({ entityId }) => entityId)).toEqual(['default', 'theme'])
  expect(first.hasMore).toBe(true)
  // The cursor does not fit a number exactly, so it has to stay text on its way back.
  expect(Number.isSafeInteger(Number(first.cursor))).toBe(false)
  // Without echoes a device is not sent its own writes: the desk still gets "glacier", the laptop,
  // which wrote it, gets nothing.
  cloud.setup.echoes = false
  expect((await desk.pull(first.cursor)).changes).toMatchObject([{ revision: 2, data: { value: 'glacier' } }])
  expect((await laptop.pull(first.cursor)).changes).toEqual([])
})
