import { version } from '../../package.json'
import { requireBrowser } from '../browser/startBrowser'
import { isKeyAwaited } from '../keyQuestion'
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
  // The numbers are what a shell reports for a program that such a signal ended. One that comes twice, as Ctrl+C
  // does through npm, must not cut the end short.
  process.on('SIGHUP', () => quit(129))
  process.on('SIGINT', () => quit(130))
  process.on('SIGTERM', () => quit(143))
}

const lastTasks: (() => Promise<unknown>)[] = []

/** Takes a task that must be done before the process ends, whatever ends it. The windows have closed by then. */
export function beforeQuit(task: () => Promise<unknown>): void {
  lastTasks.push(task)
}

let ending: Promise<never> | undefined

/** Closes the window, waits for its browser and for the last tasks, and ends the process. */
export function quit(code = 0): Promise<never> {
  ending ??= end(code)
  return ending
}

async function end(code: number): Promise<never> {
  await Promise.all(openWindows().map(window => window.close()))
  await Promise.allSettled(lastTasks.map(task => task()))
  // The process can't exit before the user has answered the system's question about the key store.
  if (isKeyAwaited()) {
    process.emit('exit', code)
    process.kill(process.pid, 'SIGKILL')
  }
  process.exit(code)
}
