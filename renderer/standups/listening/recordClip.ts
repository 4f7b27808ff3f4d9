import { pcmChunksToWav } from '../../../shared/standups/pcmChunksToWav'
import { startSystemAudioCapture } from './startSystemAudioCapture'

export interface RecordedClip {
  base64: string
  mimeType: string
  durationMs: number
}

/** A file that every speech service reads, the gateway's models included. */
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
  return { base64: pcmChunksToWav(chunks).toBase64(), mimeType: 'audio/wav', durationMs }
}
