/*
 * Defines the messages by which a caller reads the screen and microphone permissions, asks for the
 * microphone and opens the privacy settings for one of them. The statuses are listed once, so the
 * combined reply and the microphone's own reply accept the same values.
 */
import { z } from 'zod'
import { noInput } from '../noInput'
import { noReply } from '../noReply'
import { checked, request } from '../request'

export const mediaPermissionStatusSchema = z.enum([
  'granted',
  'denied',
  'restricted',
  'not-determined',
  'unknown',
])
export type MediaPermissionStatus = z.output<typeof mediaPermissionStatusSchema>

export const mediaPermissionsSchema = z.object({
  screen: mediaPermissionStatusSchema,
  microphone: mediaPermissionStatusSchema,
})
export type MediaPermissions = z.output<typeof mediaPermissionsSchema>

/**
 * The two names match the keys of `mediaPermissionsSchema`, so a name added there has to be added
 * here as well.
 */
export const mediaOpenPrivacySettingsInputSchema = z.object({ which: z.enum(['screen', 'microphone']) })

export const mediaRequests = {
  mediaPermissionsGet: checked(
    request('media:permissions:get', 'getMediaPermissions', noInput, mediaPermissionsSchema),
  ),
  mediaMicrophoneRequest: checked(
    request('media:microphone:request', 'requestMicrophonePermission', noInput, mediaPermissionStatusSchema),
  ),
  mediaOpenPrivacySettings: request(
    'media:openPrivacySettings',
    'openMediaPrivacySettings',
    mediaOpenPrivacySettingsInputSchema,
    noReply,
    (which: 'screen' | 'microphone') => ({ which }),
  ),
}
