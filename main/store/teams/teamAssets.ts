/*
 * Stores what is known of a team's files in team_assets: path, MIME type and what each belongs to.
 * Reads share one SELECT that renames the columns to the fields of TeamAsset. A write is read back
 * by its id, so callers get the row as it is stored.
 */
import { randomUUID } from 'node:crypto'
import type { TeamAsset } from '../../../shared/teams/teamAssets'
import { statement } from '../database'
import { withoutNulls } from '../withoutNulls'

const SELECT_ASSETS = `
  SELECT id, team_id AS teamId, kind, member_id AS memberId, cue_key AS cueKey, file_path AS filePath,
         mime_type AS mimeType, source_text AS sourceText, voice_id AS voiceId, created_at AS createdAt
  FROM team_assets`

/** Oldest first. */
export function listAssets(teamId: string): TeamAsset[] {
  return statement<TeamAsset>(`${SELECT_ASSETS} WHERE team_id = ? ORDER BY created_at`)
    .all(teamId)
    .map(withoutNulls)
}

export function getAsset(assetId: string): TeamAsset | undefined {
  const row = statement<TeamAsset>(`${SELECT_ASSETS} WHERE id = ?`).get(assetId)
  return row && withoutNulls(row)
}

const UPSERT_ASSET = `
  INSERT INTO team_assets (id, team_id, kind, member_id, cue_key, file_path, mime_type, source_text, voice_id,
                           created_at)
  SELECT @id, id, @kind, @memberId, @cueKey, @filePath, @mimeType, @sourceText, @voiceId, @now
  FROM teams WHERE id = @teamId
  ON CONFLICT (id) DO UPDATE SET
    team_id = excluded.team_id, kind = excluded.kind, member_id = excluded.member_id, cue_key = excluded.cue_key,
    file_path = excluded.file_path, mime_type = excluded.mime_type, source_text = excluded.source_text,
    voice_id = excluded.voice_id`

/** Fails when the team went with its workspace meanwhile. */
export function upsertAsset(input: Omit<TeamAsset, 'id' | 'createdAt'> & { id?: string }): TeamAsset {
  const id = input.id ?? randomUUID()
  // The nulls stand before the input so that it can replace them; id and now stand after it, so an
  // undefined id can't win.
  statement(UPSERT_ASSET).run({
    memberId: null,
    cueKey: null,
    sourceText: null,
    voiceId: null,
    ...input,
    id,
    now: new Date().toISOString(),
  })
  const asset = getAsset(id)
  if (!asset) throw new Error('Team not found.')
  return asset
}
