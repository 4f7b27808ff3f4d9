import type { Cloud } from '../../../../test/cloud/cloud'
import { openTestCloud, signInDevice } from '../../../../test/cloud/openTestCloud'
import { type Computer, openComputer } from './openComputer'

/** A cloud, and how further computers sign in to its account. */
export async function openAccount() {
  const cloud = await openTestCloud()
  return {
    cloud,
    async signIn(label: string): Promise<Computer> {
      const { device, accessToken } = signInDevice(cloud, label)
      const authorization = `Bearer ${accessToken}`
      return openComputer(device.id, (path, init) =>
        fetch(cloud.url + path, {
          ...init,
          body: init?.body as string,
          headers: { ...init?.headers, authorization },
        }),
      )
    },
  }
}

/** What the desktops sent so far, as "entity id" with its data. */
export function sentTo(cloud: Cloud) {
  return cloud
    .asked(/push/)
    .flatMap(({ body }) => JSON.parse(body.toString()).operations as Record<string, unknown>[])
}
