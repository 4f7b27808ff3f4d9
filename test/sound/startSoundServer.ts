import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

export const hasSoundServer = spawnSync('pulseaudio', ['--version']).status === 0

export interface SoundServer {
  /** What a program needs in its environment to find this server. */
  env: { XDG_RUNTIME_DIR: string }
  /** A tone from the machine's output, or into its microphone; resolves when it has ended. */
  play(tone: { frequency: number; seconds: number; into?: 'speaker' | 'headphones' | 'room' }): Promise<void>
  /** The user plugs in headphones. */
  switchOutput(): Promise<void>
  /** Without a microphone, the server offers programs the sound of the loudspeaker in its place. */
  unplugMicrophone(): Promise<void>
  plugInMicrophone(): Promise<void>
  /** Every program loses its connection; the devices are the same afterwards. */
  restart(): Promise<void>
  stop(): Promise<void>
}

/** A machine with a loudspeaker and a microphone in a silent room, neither of which needs to exist. */
export async function startSoundServer(): Promise<SoundServer> {
  const folder = mkdtempSync(join(tmpdir(), 'quartzmill-sound-'))
  const env = { XDG_RUNTIME_DIR: folder }
  const modules = [
    'module-native-protocol-unix',
    'module-null-sink sink_name=speaker',
    'module-null-sink sink_name=headphones',
    'module-null-sink sink_name=room',
  ]
  const options = ['-n', '--daemonize=no', '--exit-idle-time=-1', ...modules.flatMap(name => ['-L', name])]

  async function start(): Promise<ChildProcess> {
    const server = spawn('pulseaudio', options, { env: { ...process.env, ...env }, stdio: 'ignore' })
    for (let waited = 0; !existsSync(join(folder, 'pulse', 'native')); waited += 50) {
      if (waited > 10_000) throw new Error('The sound server did not start.')
      await wait(50)
    }
    await run('pactl', ['set-default-sink', 'speaker'], env)
    await plugInMicrophone()
    return server
  }
  async function plugInMicrophone(): Promise<void> {
    const device = ['module-remap-source', 'master=room.monitor', 'source_name=microphone']
    await run('pactl', ['load-module', ...device], env)
    await run('pactl', ['set-default-source', 'microphone'], env)
  }
  /** Waits until the server has ended, since it writes into its folder until then. */
  async function end(): Promise<void> {
    const ended = once(server, 'exit')
    server.kill()
    await ended
  }
  let server = await start()

  return {
    env,
    plugInMicrophone,
    unplugMicrophone: () => run('pactl', ['unload-module', 'module-remap-source'], env),
    async restart() {
      await end()
      server = await start()
    },
    async play({ frequency, seconds, into = 'speaker' }) {
      const file = join(folder, `${into}-${frequency}.raw`)
      const samples = Int16Array.from({ length: seconds * 16_000 }, (_, index) =>
        Math.round(8000 * Math.sin((2 * Math.PI * frequency * index) / 16_000)),
      )
      writeFileSync(file, samples)
      const format = ['--raw', '--rate=16000', '--format=s16le', '--channels=1']
      // Without a latency, an output that doesn't exist waits for up to two seconds.
      await run('paplay', [...format, '--latency-msec=20', `--device=${into}`, file], env)
    },
    switchOutput: () => run('pactl', ['set-default-sink', 'headphones'], env),
    async stop() {
      await end()
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

function run(command: string, args: string[], env: SoundServer['env']): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, {
      env: { ...process.env, ...env },
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    child.on('error', reject)
    child.on('exit', code => (code === 0 ? resolve() : reject(new Error(`${command} ended with ${code}`))))
  })
}
