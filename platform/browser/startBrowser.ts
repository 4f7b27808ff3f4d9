import { spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import { type BrowserSession, DebuggingPipe } from './DebuggingPipe'
import { findBrowser } from './findBrowser'
import { type Profile, takeProfile } from './profile'

/** The page's styles need what came with this version. */
const OLDEST_VERSION = 147
const CLOSING_TIME_MS = 5000
const ANSWER_TIME_MS = 60_000
const LAST_WORDS_LENGTH = 1000

/**
 * What the browser says where a company's policy forbids what the window needs. It then shows an empty window for ever.
 */
const FORBIDDEN = 'remote debugging is disallowed'

/** Only the last `--disable-features` counts, so this is the one place for all of them. */
const SWITCHED_OFF = [
  // Pictures of people may lie on a server in the company's own network.
  'LocalNetworkAccessChecks',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  // A standup begins to listen long after the last click, and never asks which screen.
  'GetDisplayMediaRequiresUserActivation',
  'UseSCContentSharingPicker',
  // With this feature, Edge may begin anew and leave the pipe behind.
  'msForceBrowserSignIn',
]

/** With these the page gets the sound of the machine unasked. On Linux it comes from the back end instead. */
const SOUND_SWITCHES: Partial<Record<NodeJS.Platform, string[]>> = {
  win32: [
    '--auto-select-window-capture-source-by-title=QuartzMill',
    '--system-audio-capture-default_checked',
  ],
  darwin: [
    '--auto-select-window-capture-source-by-title=QuartzMill',
    '--system-audio-capture-default_checked',
    '--enable-features=MacLoopbackAudioForScreenShare,MacSckSystemAudioLoopbackOverride,MacCatapSystemAudioLoopbackCapture',
  ],
}

/**
 * An address where nobody answers. Browsers ask their maker for updates and for signed-in accounts, and won't be told
 * not to, so they ask here.
 */
const NOWHERE = 'https://quartzmill.localhost'

const SWITCHES = [
  '--remote-debugging-pipe',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-search-engine-choice-screen',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-extensions',
  '--disable-default-apps',
  `--disable-features=${SWITCHED_OFF}`,
  `--component-updater=url-source=${NOWHERE}`,
  `--gaia-config-contents=${JSON.stringify({ urls: { gaia_url: { url: NOWHERE } } })}`,
  // Voices speak and rooms are heard without a click first.
  '--autoplay-policy=no-user-gesture-required',
  '--disable-sync',
  '--no-pings',
  '--hide-crash-restore-bubble',
  // The profile keeps no secrets, so the browser needn't ask for the system's key store.
  '--password-store=basic',
  '--use-mock-keychain',
  '--class=QuartzMill',
  // On Windows, browsers would start themselves anew without the pipe, for older programs' sake or with fewer rights.
  '--edge-skip-compat-layer-relaunch',
  '--do-not-de-elevate',
]

export interface Browser {
  session(sessionId?: string): BrowserSession
  /** Resolves when the browser has ended, whoever ended it. */
  ended: Promise<void>
  /** The end of what the browser had to say on its error output. */
  lastWords(): string
  close(): Promise<void>
}

interface StartedBrowser extends Browser {
  kill(): void
  /** Whether it has ended of its own accord, with nothing wrong. */
  endedWell(): boolean
}

/** Starts the user's browser with a single window that has no browser controls, on the given address. */
export async function startBrowser(
  address: string,
  { width, height, dark }: { width: number; height: number; dark?: boolean },
): Promise<Browser> {
  const executable = requireBrowser()
  const switches = [
    ...SWITCHES,
    `--window-size=${width},${height}`,
    `--app=${address}`,
    // Without the dark mode the window would be white before it shows a page, and between two.
    ...(dark ? ['--force-dark-mode'] : []),
    ...(SOUND_SWITCHES[process.platform] ?? []),
    ...surroundings(),
  ]
  for (let isFirst = true; ; isFirst = false) {
    const profile = await takeProfile()
    const browser = runBrowser(executable, [`--user-data-dir=${profile.folder}`, ...switches], profile)
    try {
      await requireVersion(browser)
      return browser
    } catch (error) {
      // On Windows a browser with an update waiting installs that first, and ends.
      const isUpdated = process.platform === 'win32' && browser.endedWell()
      if (!isFirst || !(isUpdated || (await profile.isTaken()))) throw error
    }
  }
}

/** The browser's path, or a failure that tells the user what to install. */
export function requireBrowser(): string {
  const browser = findBrowser()
  if (browser) return browser.path
  throw new Error(
    process.env.CHROME_PATH
      ? `CHROME_PATH names no program: ${process.env.CHROME_PATH}`
      : `QuartzMill shows its window with Chromium, Google Chrome, Microsoft Edge or Brave, and found none of them. Install one of them (version ${OLDEST_VERSION} or later), or name it in CHROME_PATH.`,
  )
}

function surroundings(): string[] {
  const switches: string[] = []
  if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) {
    console.log('There is no display: the window runs without being shown.')
    switches.push('--headless=new')
  }
  if (process.getuid?.() === 0) {
    console.log("The browser's sandbox doesn't work for root and is off.")
    switches.push('--no-sandbox', '--test-type')
  }
  return switches
}

function runBrowser(executable: string, switches: string[], profile: Profile): StartedBrowser {
  const child = spawn(executable, switches, { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] })
  const fromBrowser = child.stdio[4] as Readable
  const pipe = new DebuggingPipe(child.stdio[3] as Writable, fromBrowser)
  // If a script started the browser, that script may hold the pipes for longer, and nobody would learn of the end.
  child.once('exit', () => fromBrowser.destroy())
  let lastWords = ''
  child.stderr?.on('data', words => {
    lastWords = `${lastWords}${words}`.slice(-LAST_WORDS_LENGTH)
    if (lastWords.includes(FORBIDDEN)) child.kill('SIGKILL')
  })
  const ended = new Promise<void>(resolve => {
    child.once('error', () => resolve())
    child.once('exit', () => resolve())
  })
    .then(profile.release)
    // A file that something else still reads must not keep the application from ending.
    .catch(() => {})

  return {
    session: sessionId => pipe.session(sessionId),
    ended,
    lastWords: () => lastWords.trim(),
    kill: () => void child.kill('SIGKILL'),
    endedWell: () => child.exitCode === 0,
    async close() {
      pipe.session().post('Browser.close')
      const overdue = setTimeout(() => child.kill('SIGKILL'), CLOSING_TIME_MS)
      await ended
      clearTimeout(overdue)
    },
  }
}

async function requireVersion(browser: StartedBrowser): Promise<void> {
  const overdue = setTimeout(browser.kill, ANSWER_TIME_MS)
  const { userAgent } = await browser
    .session()
    .send('Browser.getVersion')
    .catch(async () => {
      await browser.ended
      throw new Error(
        `The browser ended before it showed a window. CHROME_PATH can name another one.\n${browser.lastWords()}`,
      )
    })
    .finally(() => clearTimeout(overdue))
  const version = Number(/Chrome\/(\d+)/.exec(userAgent)?.[1])
  if (version >= OLDEST_VERSION) return
  await browser.close()
  throw new Error(
    `QuartzMill needs version ${OLDEST_VERSION} of the browser or later, and found version ${version}. Update the browser and start again.`,
  )
}
