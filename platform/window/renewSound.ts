import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserSession } from '../browser/DebuggingPipe'
import type { Browser } from '../browser/startBrowser'

const POLL_MS = 100

/**
 * When the sound server has started again, the browser finds neither microphone nor loudspeaker, until its own process
 * for sound is another one.
 */
export async function renewSound(browser: Browser, page: BrowserSession): Promise<void> {
  const findProcess = async () => {
    const { processInfo } = await browser.session().send('SystemInfo.getProcessInfo')
    return processInfo.find(({ type }) => type === 'audio.mojom.AudioService')?.id
  }
  const old = await findProcess()
  if (!old) return
  process.kill(old)
  while ((await findProcess()) === old) await wait(POLL_MS)
  // The next one starts when somebody asks for devices, and the page is told that they have changed.
  page.post('Runtime.evaluate', { expression: 'navigator.mediaDevices.enumerateDevices()' })
}
