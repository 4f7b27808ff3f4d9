import { type AppWindow, mediaAccess } from '../../platform'
import type { MediaPermissionStatus, MediaPermissions } from '../../shared/standups/media'

export async function getMediaPermissions(): Promise<MediaPermissions> {
  const [screen, microphone] = await Promise.all([mediaAccess('screen'), mediaAccess('microphone')])
  return { screen, microphone }
}

/** Lets the system ask the user, which it does only once. Later the answer can only be changed in its settings. */
export async function requestMicrophonePermission(caller: AppWindow): Promise<MediaPermissionStatus> {
  const known = await mediaAccess('microphone')
  if (known === 'granted' || known === 'denied' || known === 'restricted') return known
  return (await caller.askForMicrophone()) ? 'granted' : 'denied'
}
