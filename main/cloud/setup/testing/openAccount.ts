/*
 * Opens a test cloud with one account and signs computers in to it over HTTP. Each session sends
 * its own access token, while all of them report the one user id made here. `sentTo` reads back
 * from the cloud which operations were pushed.
 */
import { randomUUID } from 'node:crypto'
import type { Cloud } from '../../../../test/cloud/cloud'
import { openTestCloud, signInDevice } from '../../../../test/cloud/openTestCloud'
import type { SetupRequest } from '../readCloudWorkspaces'
import { type Computer, openComputer } from './openComputer'

/** A cloud, and how further computers sign in to its account. */
export async function openAccount() {
  const cloud = await openTestCloud()
  const userId = randomUUID()
  const readUserId = () => userId

  function startSession(label: string, knownDeviceId?: string): { deviceId: string; request: SetupRequest } {
    const { device, accessToken } = signInDevice(cloud, label, knownDeviceId)
    const authorization = `Bearer ${accessToken}`
    // The session's `authorization` is spread last, so it wins over one of that name in `init`.
    const request: SetupRequest = (path, init) =>
      fetch(cloud.url + path, {
        ...init,
        body: init?.body as string,
        headers: { ...init?.headers, authorization },
      })
    return { deviceId: device.id, request }
  }

  return {
    cloud,
    signIn(label: string): Promise<Computer> {
      const { deviceId, request } = startSession(label)
      return openComputer(deviceId, request, readUserId)
    },
    /** Signs in on a computer that another account used before. */
    signInOn({ client, openClient }: Computer) {
      // Keeps the computer's device id, so that the account changes and the device does not.
      const { deviceId, request } = startSession('Next', client.deviceId)
      return openClient(deviceId, request, readUserId)
    },
  }
}

/** The operations that the desktops sent so far. */
export function sentTo(cloud: Cloud) {
  return cloud
    .asked(/push/)
    .flatMap(({ body }) => JSON.parse(body.toString()).operations as Record<string, unknown>[])
}
