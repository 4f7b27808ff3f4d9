import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { dataFolder } from '../../platform'
import type { TeamAsset, TeamAssetData } from '../../shared/teams/teamAssets'
import type { TeamDetail, TeamMember, TeamMemberAvatarUploadInput } from '../../shared/teams/teams'
import { ownFile } from '../store/ownFile'
import { getAsset, upsertAsset } from '../store/teams/teamAssets'
import { updateTeamMember } from '../store/teams/teamMembers'
import { getTeamDetail } from '../store/teams/teams'
import { dataUrl } from './dataUrl'

const MAX_AVATAR_BYTES = 10 * 1024 * 1024

const AVATAR_EXTENSIONS = {
  'image/gif': 'gif',
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
}

/** Leaves out assets whose files are lost. The page would take a lost clip for made, and it would stay silent. */
export function readTeam(teamId: string): TeamDetail {
  const { assets, ...detail } = getTeamDetail(teamId)
  return { ...detail, assets: assets.filter(({ filePath }) => existsSync(ownFile(filePath))) }
}

export async function getTeamAssetData(assetId: string): Promise<TeamAssetData> {
  const asset = getAsset(assetId)
  if (!asset) throw new Error('Team asset not found.')
  return { asset, dataUrl: dataUrl(asset.mimeType, await readFile(ownFile(asset.filePath))) }
}

/** Stores a picture and gives it to the member at once, whether or not anything else about the team is saved. */
export async function uploadTeamMemberAvatar({
  teamId,
  memberId,
  mimeType,
  dataBase64,
}: TeamMemberAvatarUploadInput): Promise<TeamAssetData> {
  requireMember(teamId, memberId)
  const bytes = Buffer.from(dataBase64, 'base64')
  if (!bytes.length || bytes.length > MAX_AVATAR_BYTES)
    throw new Error('Avatar image must be between 1 byte and 10 MB.')
  const record = { teamId, kind: 'avatar', memberId, mimeType } as const
  const asset = await storeTeamAsset(record, AVATAR_EXTENSIONS[mimeType], bytes)
  updateTeamMember(memberId, { avatarAssetId: asset.id })
  return { asset, dataUrl: dataUrl(mimeType, bytes) }
}

export function requireMember(teamId: string, memberId: string): TeamMember {
  const member = getTeamDetail(teamId).members.find(({ id }) => id === memberId)
  if (!member) throw new Error('Team member not found.')
  return member
}

/** Writes the file before its record, so that no record names half a file. Earlier assets stay: they may be in use. */
export async function storeTeamAsset(
  record: Omit<TeamAsset, 'id' | 'createdAt' | 'filePath'>,
  extension: string,
  bytes: Buffer,
): Promise<TeamAsset> {
  const folder = join(dataFolder(), 'standup-assets')
  await mkdir(folder, { recursive: true })
  const filePath = join(folder, `${randomUUID()}.${extension}`)
  await writeFile(filePath, bytes)
  try {
    return upsertAsset({ ...record, filePath })
  } catch (error) {
    await rm(filePath, { force: true })
    throw error
  }
}
