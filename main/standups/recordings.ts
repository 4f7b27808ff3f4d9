import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { readdir, readFile, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { dataFolder } from '../../platform'
import type {
  StandupTranscript,
  TranscriptRecordingsStats,
  TranscriptSegmentSaveInput,
} from '../../shared/standups/transcripts'
import { logMain, summarizeError } from '../log'
import { ownFile } from '../store/ownFile'
import {
  forgetRecording,
  getTranscript,
  listRecordingPaths,
  saveTranscript,
} from '../store/standups/transcripts'
import { dataUrl } from './dataUrl'

const recordingsFolder = () => join(dataFolder(), 'standup-transcripts')

/** All at once, recording included: a segment is saved again while its speaker goes on, and the last word counts. */
export function saveTranscriptSegment({
  audioBase64,
  audioMimeType,
  ...segment
}: TranscriptSegmentSaveInput): StandupTranscript {
  const audioFilePath = audioBase64 ? writeAudioFile(audioBase64, audioMimeType) : undefined
  try {
    return saveTranscript({ ...segment, audioFilePath })
  } catch (error) {
    if (audioFilePath) rmSync(audioFilePath, { force: true })
    throw error
  }
}

function writeAudioFile(audioBase64: string, mimeType = ''): string {
  const folder = recordingsFolder()
  mkdirSync(folder, { recursive: true })
  const path = join(folder, `${randomUUID()}.${mimeType.includes('wav') ? 'wav' : 'webm'}`)
  writeFileSync(path, audioBase64, 'base64')
  return path
}

/** Nothing when there is no recording, or its file was removed by hand. */
export async function getTranscriptAudioDataUrl(id: string): Promise<string | undefined> {
  const path = getTranscript(id)?.audioFilePath
  if (!path) return undefined
  try {
    return dataUrl(path.endsWith('.wav') ? 'audio/wav' : 'audio/webm', await readFile(ownFile(path)))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}

export async function transcriptRecordingsStats(): Promise<TranscriptRecordingsStats> {
  const stats = { count: 0, bytes: 0 }
  for (const path of listRecordingPaths()) {
    const file = await stat(ownFile(path)).catch(() => undefined)
    if (!file) continue
    stats.count += 1
    stats.bytes += file.size
  }
  return stats
}

/** Says how many are gone. One that can't be deleted stays known, so that it can be tried again. */
export async function clearTranscriptRecordings(): Promise<number> {
  let cleared = 0
  for (const path of listRecordingPaths())
    try {
      await rm(ownFile(path), { force: true })
      forgetRecording(path)
      cleared += 1
    } catch (error) {
      logMain('warn', 'standups', 'A recording could not be deleted', summarizeError(error))
    }
  await removeUnnamedRecordings()
  return cleared
}

/** Those that a later one took the place of. */
async function removeUnnamedRecordings(): Promise<void> {
  const names = await readdir(recordingsFolder()).catch(() => [])
  // Asked afterwards, since a meeting may be saving its own meanwhile.
  const named = new Set(listRecordingPaths().map(ownFile))
  for (const path of names.map(name => ownFile(join(recordingsFolder(), name))))
    if (!named.has(path)) await rm(path, { force: true })
}
