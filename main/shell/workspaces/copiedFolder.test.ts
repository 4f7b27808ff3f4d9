/*
 * Fills a store with one picture and one recording, copies its data folder and opens the store
 * again on the copy. Reading, clearing and deleting must then touch the copy's files alone,
 * although its rows were written while the original was in use.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { cp } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { dataFolder } from '../../../platform'
import { standupRunRequests } from '../../../shared/standups/standupRuns'
import { transcriptionRequests } from '../../../shared/standups/transcription'
import { teamRequests } from '../../../shared/teams/teams'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import { closeDb } from '../../store/database'
import { openTestStore, reopenTestStore } from '../../store/testing/openTestStore'
import { ask } from '../testing'

const { transcriptAudioGet, transcriptRecordingsClear, transcriptSegmentSave } = transcriptionRequests
const { teamAssetGet, teamCreate, teamGet, teamMemberAvatarUpload, teamMembersSet } = teamRequests

/**
 * Groups the files by folder, pictures before recordings, so that counts read as pairs: [1, 0] is
 * one picture and no recording.
 */
const filesIn = (folder: string) =>
  ['standup-assets', 'standup-transcripts'].map(name =>
    readdirSync(join(folder, name)).map(file => join(folder, name, file)),
  )
const countFiles = (folder: string) => filesIn(folder).map(files => files.length)

test('a copied data folder has its own pictures and recordings, and leaves the original its own', async () => {
  openTestStore()
  const { activeWorkspace } = await ask(workspaceRequests.workspacesCreate, { name: 'Client' })
  const { id: teamId } = await ask(teamCreate, { name: 'Payments' })
  const [ada] = await ask(teamMembersSet, { teamId, members: [{ displayName: 'Ada', sortOrder: 0 }] })
  const dataBase64 = Buffer.from('any bytes').toString('base64')
  const face = { teamId, memberId: ada!.id, mimeType: 'image/png', dataBase64 } as const
  const { asset } = await ask(teamMemberAvatarUpload, face)
  const { id: standupRunId } = await ask(standupRunRequests.standupRunCreate, { teamId, attendance: [] })
  const speech = { standupRunId, kind: 'parking_lot', text: '', audioBase64: dataBase64 } as const
  const { id } = await ask(transcriptSegmentSave, speech)

  const original = dataFolder()
  const copy = mkdtempSync(`${original}-copy-`)
  // The store is open on the copy by then, and Windows deletes no file that is open, so closing
  // comes first.
  onTestFinished(() => {
    closeDb()
    vi.unstubAllEnvs()
    rmSync(copy, { recursive: true, force: true, maxRetries: 5 })
  })
  // Closed first, so that the copy is taken of a database at rest.
  closeDb()
  // On Windows, `cpSync` ends the whole process where a path has an umlaut.
  await cp(original, copy, { recursive: true })
  vi.stubEnv('QUARTZMILL_DATA_FOLDER', copy)
  reopenTestStore()
  // Only the copy's files change, so an answer that holds 'copied' in base64 can't have come from
  // the original.
  for (const file of filesIn(copy).flat()) writeFileSync(file, 'copied')
  const copied = expect.stringContaining(Buffer.from('copied').toString('base64'))

  expect((await ask(teamGet, { id: teamId })).assets).toHaveLength(1)
  expect(await ask(teamAssetGet, { assetId: asset.id })).toEqual({ asset, dataUrl: copied })
  expect(await ask(transcriptAudioGet, { id })).toEqual({ dataUrl: copied })
  expect(await ask(transcriptRecordingsClear)).toBe(1)
  expect([countFiles(original), countFiles(copy)]).toEqual([
    [1, 1],
    [1, 0],
  ])
  // The team goes with its workspace, so this takes the picture as well: [1, 0] becomes [0, 0],
  // while the original keeps both files.
  await ask(workspaceRequests.workspacesDelete, { workspaceId: activeWorkspace.id })
  expect([countFiles(original), countFiles(copy)]).toEqual([
    [1, 1],
    [0, 0],
  ])
})
