/*
 * Decides which picture files may be uploaded and turns a file into base64 text, with the accepted
 * types taken from the upload schema.
 */
import {
  type TeamMemberAvatarUploadInput,
  teamMemberAvatarUploadInputSchema,
} from '../../../shared/teams/teams'

export type AvatarFile = File & { type: TeamMemberAvatarUploadInput['mimeType'] }

const avatarTypes: readonly string[] = teamMemberAvatarUploadInputSchema.shape.mimeType.options

export const ACCEPTED_AVATARS = avatarTypes.join(',')

export function isSupportedAvatarFile(file: File): file is AvatarFile {
  return avatarTypes.includes(file.type)
}

export function fileToBase64(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    // The result is a data URL, and only the part after its first comma is wanted:
    // "data:image/png;base64,AAAA" becomes "AAAA".
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''))
    reader.onerror = () => reject(reader.error ?? new Error('Unable to read file.'))
    reader.readAsDataURL(file)
  })
}
