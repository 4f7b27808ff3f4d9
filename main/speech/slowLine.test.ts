/*
 * Checks how long uploads are treated on a slow line, for both services that transcribe
 * recordings. A line that is fast enough must bring the text, and one that is too slow must fail
 * without sending the recording a second time.
 */
import { expect, test, vi } from 'vitest'
import { pcmChunksToWav } from '../../shared/standups/pcmChunksToWav'
import { openTestSpeech } from '../../test/speech/openTestSpeech'
import { speakTones } from '../../test/speech/tones'
import { slowLine } from '../../test/support/slowLine'
import { openTestStore } from '../store/testing/openTestStore'
import { transcribeAssemblyAiClip } from './assemblyAi'
import { transcribeDeepgramClip } from './deepgram'

vi.mock('undici', async () => (await import('../../test/support/slowLine')).hastyUndici())

test('a long discussion gets through a slow line, or is not sent again at once', async () => {
  openTestStore()
  const services = await openTestSpeech()
  // Two minutes at 16,000 samples a second, which makes 3,840,000 bytes. The tones fill the start
  // and the rest stays silent.
  const discussion = new Int16Array(2 * 60 * 16_000)
  discussion.set(speakTones('done'))
  const audio = pcmChunksToWav([new Uint8Array(discussion.buffer)])
  const uploads = /POST .v1.listen|POST .v2.upload/
  for (const transcribe of [transcribeDeepgramClip, transcribeAssemblyAiClip]) {
    services.requests.length = 0
    services.on(uploads, slowLine(800), 1)
    expect(await transcribe(services.apiKey, { audio })).toEqual({ text: 'done' })
    services.on(uploads, slowLine(100), 1)
    await expect(transcribe(services.apiKey, { audio })).rejects.toThrow('no answer in time')
    // One upload for the success and one for the failure. A third would mean that the recording
    // which was too slow had been repeated.
    expect(services.asked(uploads)).toHaveLength(2)
  }
})
