/*
 * Opens a real window on a small page that captures the machine's sound, and checks which tones it
 * reports. The page goes into a temporary folder, and its script sends messages through the bridge
 * to handlers that gather them here. The test plays tones into the speaker, the headphones and the
 * room of its own sound server, and compares the gathered set. That server's environment is
 * stubbed before the window opens, and each tone is awaited before the next one starts.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { handle } from '../../platform/window/channels'
import { openWindow } from '../../platform/window/openWindow'
import { hasSoundServer, startSoundServer } from './startSoundServer'

/** Records without a click, anew when the sound has ended, and says which tone is the loudest until there is none. */
const PAGE = `
  const tones = []
  const listen = async () => {
    const display = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true })
    const [track] = display.getAudioTracks()
    track.onended = again
    const context = new AudioContext({ sampleRate: 16000 })
    const analyser = new AnalyserNode(context, { fftSize: 2048 })
    context.createMediaStreamSource(new MediaStream([track.clone()])).connect(analyser)
    const levels = new Float32Array(analyser.frequencyBinCount)
    setInterval(() => {
      analyser.getFloatFrequencyData(levels)
      const loudest = levels.indexOf(Math.max(...levels))
      if (levels[loudest] > -50) send('tone', Math.round(loudest * 16000 / 2048 / 50) * 50)
    }, 50)
  }
  const again = () => listen().then(() => send('again'), () => setTimeout(again, 100))
  listen().then(() => send('began'), error => send('began', error.name))
`

test.runIf(hasSoundServer)(
  'the page hears what the machine plays and nothing else, whatever is plugged in or starts again',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'quartzmill-hearing-'))
    mkdirSync(join(folder, 'page'))
    writeFileSync(join(folder, 'page', 'index.html'), '<!doctype html><script src="page.js" defer></script>')
    writeFileSync(join(folder, 'page', 'page.js'), PAGE)
    const sound = await startSoundServer()
    await sound.unplugMicrophone()
    for (const [name, value] of Object.entries({ ...sound.env, QUARTZMILL_DATA_FOLDER: folder, DISPLAY: '' }))
      vi.stubEnv(name, value)
    // A set, because the page reports every 50 ms while a tone lasts. A frequency bin is 16000 /
    // 2048 = 7.8125 Hz wide, so 1000 Hz is bin 128, and rounding to 50 Hz keeps neighbouring bins
    // on the same number.
    const tones = new Set<unknown>()
    handle('tone', tone => void tones.add(tone))
    // Resolves with undefined once the page is listening, or with the error's name.
    const began = new Promise(resolve => handle('began', resolve))
    const beganAgain = new Promise(resolve => handle('again', resolve))
    const size = { width: 800, height: 600, minWidth: 800, minHeight: 600 }
    const page = { title: 'QuartzMill', background: '#123', pageFolder: join(folder, 'page') }
    const window = await openWindow({ ...size, ...page, bridge: 'window.send = shell.invoke' })
    onTestFinished(async () => {
      await window.close()
      await sound.stop()
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
    })

    expect(await began).toBeUndefined()
    await sound.plugInMicrophone()
    // The microphone's source is the room, so 3000 would join the set below if the page heard the
    // microphone.
    await sound.play({ frequency: 3000, seconds: 1, into: 'room' })
    await sound.play({ frequency: 1000, seconds: 1 })
    await sound.switchOutput()
    await sound.play({ frequency: 2000, seconds: 1, into: 'headphones' })
    await expect.poll(() => [...tones]).toEqual([1000, 2000])
    await sound.restart()
    // "again" is sent once a new capture has succeeded; a tone played earlier could be missed.
    await beganAgain
    await sound.play({ frequency: 1500, seconds: 1 })
    await expect.poll(() => [...tones]).toEqual([1000, 2000, 1500])
  },
  60_000,
)
