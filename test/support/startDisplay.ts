import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'

export const hasDisplay = ['Xvfb', 'openbox', 'xdotool'].every(
  program => !spawnSync(program, ['--help']).error,
)

export interface Display {
  /** What a program needs in its environment to be shown there. */
  env: { DISPLAY: string }
  /** Presses keys as somebody at the machine does: the window manager and the browser get them before any page. */
  press(keys: string): void
  stop(): void
}

/** A screen that nobody sees, with a window manager whose Alt+F4 does what a window's close button does. */
export async function startDisplay(): Promise<Display> {
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1500x1000x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [number] = await once(screen.stdio[3] as Readable, 'data')
  const env = { DISPLAY: `:${String(number).trim()}` }
  const manager = spawn('openbox', { env: { ...process.env, ...env }, stdio: 'ignore' })
  return {
    env,
    press: keys => void spawnSync('xdotool', ['key', keys], { env: { ...process.env, ...env } }),
    stop() {
      manager.kill()
      screen.kill()
    },
  }
}
