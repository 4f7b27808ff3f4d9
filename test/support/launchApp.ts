import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import puppeteer, { type Page } from 'puppeteer-core'

const START_TIME_MS = 30_000

export interface LaunchedApp {
  dataDir: string
  /** The application's page, with `window.quartzMill` in it. */
  page: Page
  process: ChildProcess
  /** What the back end has written to its console so far. */
  output(): string
  /** Settles when the process has ended, whoever ended it. */
  ended: Promise<unknown>
  /** Ends the application as closing its window does, and removes the data folder when it was made here. */
  stop(): Promise<void>
}

interface LaunchOptions {
  /** What is started: the built application, or a script that starts it in turn. */
  program?: string
  /** A data folder that is kept after the end. Without one, a passing folder is used. */
  dataDir?: string
  env?: Record<string, string>
  /** Outside hosts and the addresses of their stand-ins. */
  hosts?: Record<string, string>
}

/** Starts the built application in a process of its own, with a second way into its browser for the test. */
export async function launchApp({
  program = 'build/main.js',
  dataDir,
  env = {},
  hosts,
}: LaunchOptions = {}): Promise<LaunchedApp> {
  const folder = await mkdtemp(join(tmpdir(), 'quartzmill-test-'))
  const data = dataDir ?? join(folder, 'data')
  const preloads = ['openSecondWay', 'tellProcessorTime', ...(hosts ? ['rerouteHosts'] : [])].map(
    name => `--import=${pathToFileURL(resolve('test', 'support', `${name}.mjs`)).href}`,
  )
  const child = spawn(process.execPath, [program], {
    env: {
      ...process.env,
      ...env,
      NODE_OPTIONS: [process.env.NODE_OPTIONS, ...preloads].filter(Boolean).join(' '),
      QUARTZMILL_DATA_FOLDER: data,
      TEST_HOSTS: JSON.stringify(hosts ?? {}),
    },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  })
  let said = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream?.on('data', words => {
      said += words
    })
  }
  const ended = once(child, 'exit')
  let browserLeft: Promise<unknown> | undefined

  async function stop(): Promise<void> {
    if (child.exitCode === null && child.signalCode === null) child.kill('SIGTERM')
    await ended
    // The browser of a killed application ends after it, and holds its profile until then.
    await browserLeft
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }

  try {
    const page = await findPage(join(data, 'browser', 'DevToolsActivePort'), child)
    browserLeft = new Promise(resolve => page.browser().once('disconnected', resolve))
    return { dataDir: data, page, process: child, output: () => said, ended, stop }
  } catch (error) {
    await stop()
    throw new Error(`${error instanceof Error ? error.message : error}\n${said}`)
  }
}

async function findPage(portFile: string, child: ChildProcess): Promise<Page> {
  const stale = existsSync(portFile) ? await readFile(portFile, 'utf8') : undefined
  for (let waited = 0; waited < START_TIME_MS; waited += 50) {
    if (child.exitCode !== null) throw new Error('The application ended before it showed its page.')
    const written = await readFile(portFile, 'utf8').catch(() => undefined)
    const page = written && written !== stale ? await connect(written).catch(() => undefined) : undefined
    if (page) return page
    await wait(50)
  }
  throw new Error('The application showed no page.')
}

async function connect(portFile: string): Promise<Page | undefined> {
  const [port, path] = portFile.split('\n')
  const browser = await puppeteer.connect({
    browserWSEndpoint: `ws://127.0.0.1:${port}${path}`,
    defaultViewport: null,
  })
  const pages = await browser.pages()
  const page = pages.find(candidate => candidate.url().startsWith('https://quartzmill.localhost'))
  if (!page) await browser.disconnect()
  return page
}
