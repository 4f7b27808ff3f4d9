import { z } from 'zod'

/** A media file kept for a team: a member's picture or spoken name, or a spoken cue. */
export const teamAssetSchema = z.object({
  id: z.string(),
  teamId: z.string(),
  kind: z.enum(['avatar', 'name_audio', 'cue_audio']),
  /** Whom a picture shows or a spoken name calls. */
  memberId: z.string().optional(),
  /** Which cue is spoken: "standup_begins", "up_next" or "standup_complete". */
  cueKey: z.string().optional(),
  filePath: z.string(),
  mimeType: z.string(),
  sourceText: z.string().optional(),
  voiceId: z.string().optional(),
  createdAt: z.string(),
})
export type TeamAsset = z.output<typeof teamAssetSchema>

export const teamAssetDataSchema = z.object({ asset: teamAssetSchema, dataUrl: z.string() })
export type TeamAssetData = z.output<typeof teamAssetDataSchema>

export const teamAudioRenderResultSchema = z.object({
  rendered: z.int().min(0),
  /** How many clips were there already. */
  skipped: z.int().min(0),
  assets: teamAssetSchema.array(),
})
export type TeamAudioRenderResult = z.output<typeof teamAudioRenderResultSchema>
