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

/**
 * Saves a segment with its recording, if it has one. A segment is saved several times while its speaker goes on.
 * Nothing here waits, so that the saves can't overtake each other.
 */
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

/** Returns nothing if the segment has no recording, or if somebody has deleted its file. */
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

/** Returns how many recordings were deleted. One that can't be deleted stays listed, so that it can be tried again. */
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

/** Deletes recordings that no segment names any more, since a later one has replaced them. */
async function removeUnnamedRecordings(): Promise<void> {
  const names = await readdir(recordingsFolder()).catch(() => [])
  // The names are read after the files: a recording that a meeting saves in between is then named or not listed.
  const named = new Set(listRecordingPaths().map(ownFile))
  for (const path of names.map(name => ownFile(join(recordingsFolder(), name))))
    if (!named.has(path)) await rm(path, { force: true })
}
