/*
 * Answers requests about media permissions: reading them, asking for the microphone on behalf of
 * the calling window, and opening the system's privacy settings at the pane that the input names.
 */
import { openPrivacySettings } from '../../../../platform'
import type { mediaRequests } from '../../../../shared/standups/media'
import { getMediaPermissions, requestMicrophonePermission } from '../../../standups/mediaPermissions'
import type { Handlers } from '../handler'

export const mediaHandlers: Handlers<typeof mediaRequests> = {
  mediaPermissionsGet: getMediaPermissions,
  mediaMicrophoneRequest: (_, caller) => requestMicrophonePermission(caller),
  mediaOpenPrivacySettings: ({ which }) => openPrivacySettings(which),
}
