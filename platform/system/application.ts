import { version } from '../../package.json'
import { requireBrowser } from '../browser/startBrowser'
import { openWindows } from '../window/openWindow'

export function appVersion(): string {
  return version
}

/** The system's name as Node.js gives it: "darwin", "linux", "win32" and so on. */
export function platformName(): NodeJS.Platform {
  return process.platform
}

/** Fails, with a sentence for the user, where the application could show no window. */
export async function whenReady(): Promise<void> {
  requireBrowser()
  // The numbers are what a shell reports for a program that such a signal ended.
  process.once('SIGHUP', () => quit(129))
  process.once('SIGINT', () => quit(130))
  process.once('SIGTERM', () => quit(143))
}

let ending: Promise<never> | undefined

/** Closes the window, waits for its browser to write down what it keeps, and ends the process. */
export function quit(code = 0): Promise<never> {
  ending ??= end(code)
  return ending
}

async function end(code: number): Promise<never> {
  await Promise.all(openWindows().map(window => window.close()))
  process.exit(code)
}
