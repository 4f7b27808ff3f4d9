import { randomUUID } from 'node:crypto'
import type { Cloud } from '../../../../test/cloud/cloud'
import { openTestCloud, signInDevice } from '../../../../test/cloud/openTestCloud'
import type { SetupRequest } from '../readCloudWorkspaces'
import { type Computer, openComputer } from './openComputer'

/** A cloud, and how further computers sign in to its account. */
export async function openAccount() {
  const cloud = await openTestCloud()
  const userId = randomUUID()
  const startSession = (label: string, deviceId?: string): [string, SetupRequest, () => string] => {
    const { device, accessToken } = signInDevice(cloud, label, deviceId)
    const authorization = `Bearer ${accessToken}`
    return [
      device.id,
      (path, init) =>
        fetch(cloud.url + path, {
          ...init,
          body: init?.body as string,
          headers: { ...init?.headers, authorization },
        }),
      () => userId,
    ]
  }
  return {
    cloud,
    signIn: (label: string): Promise<Computer> => openComputer(...startSession(label)),
    /** Signs in on a computer that another account used before. */
    signInOn: ({ client, openClient }: Computer) => openClient(...startSession('Next', client.deviceId)),
  }
}

/** What the desktops sent so far, as "entity id" with its data. */
export function sentTo(cloud: Cloud) {
  return cloud
    .asked(/push/)
    .flatMap(({ body }) => JSON.parse(body.toString()).operations as Record<string, unknown>[])
}
