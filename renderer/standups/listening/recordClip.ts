import { pcmChunksToWav } from '../../../shared/standups/pcmChunksToWav'
import { TARGET_SAMPLE_RATE } from './soundRoom'
import { startSystemAudioCapture } from './startSystemAudioCapture'

export interface RecordedClip {
  base64: string
  mimeType: string
  durationMs: number
}

/** Records for a while, as a WAV file, which every speech service and OpenRouter's models can read. */
export async function recordClip(
  durationMs: number,
  options?: { includeMic?: boolean },
): Promise<RecordedClip> {
  const capture = await startSystemAudioCapture(options)
  const chunks: Uint8Array[] = []
  const unsubscribe = capture.onPcmFrame(frame => chunks.push(new Uint8Array(frame.buffer)))
  await new Promise(resolve => setTimeout(resolve, durationMs))
  unsubscribe()
  await capture.stop()
  return { base64: pcmChunksToWav(chunks, TARGET_SAMPLE_RATE).toBase64(), mimeType: 'audio/wav', durationMs }
}
