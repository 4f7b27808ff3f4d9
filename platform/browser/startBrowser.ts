import { spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import { type BrowserSession, DebuggingPipe } from './DebuggingPipe'
import { findBrowser } from './findBrowser'
import { type Profile, takeProfile } from './profile'

/** The page's styles need what came with this version. */
const OLDEST_VERSION = 147
const CLOSING_TIME_MS = 5000
const LAST_WORDS_LENGTH = 1000

/** Only the last `--disable-features` counts, so this is the one place for all of them. */
const SWITCHED_OFF = [
  // Pictures of people may lie on a server in the company's own network.
  'LocalNetworkAccessChecks',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  // A standup begins to listen long after the last click, and never asks which screen.
  'GetDisplayMediaRequiresUserActivation',
  'UseSCContentSharingPicker',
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

/** Nobody answers here. Browsers ask their maker for updates and for signed-in accounts, and won't be told not to. */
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
]

export interface Browser {
  session(sessionId?: string): BrowserSession
  /** Resolves when the browser has ended, whoever ended it. */
  ended: Promise<void>
  /** The end of what the browser had to say on its error output. */
  lastWords(): string
  close(): Promise<void>
}

/** Starts the user's browser with a single window that has no browser controls, on the given address. */
export async function startBrowser(
  address: string,
  { width, height, dark }: { width: number; height: number; dark?: boolean },
): Promise<Browser> {
  const executable = requireBrowser()
  const profile = await takeProfile()
  const switches = [
    ...SWITCHES,
    `--user-data-dir=${profile.folder}`,
    `--window-size=${width},${height}`,
    `--app=${address}`,
    // Else the window would be white before it shows a page, and between two.
    ...(dark ? ['--force-dark-mode'] : []),
    ...(SOUND_SWITCHES[process.platform] ?? []),
    ...surroundings(),
  ]
  const browser = runBrowser(executable, switches, profile)
  await requireVersion(browser)
  return browser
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

function runBrowser(executable: string, switches: string[], profile: Profile): Browser {
  const child = spawn(executable, switches, { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] })
  const pipe = new DebuggingPipe(child.stdio[3] as Writable, child.stdio[4] as Readable)
  let lastWords = ''
  child.stderr?.on('data', words => {
    lastWords = `${lastWords}${words}`.slice(-LAST_WORDS_LENGTH)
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
    async close() {
      pipe.session().post('Browser.close')
      const overdue = setTimeout(() => child.kill('SIGKILL'), CLOSING_TIME_MS)
      await ended
      clearTimeout(overdue)
    },
  }
}

async function requireVersion(browser: Browser): Promise<void> {
  const { userAgent } = await browser
    .session()
    .send('Browser.getVersion')
    .catch(() => {
      throw new Error(`The browser ended before it showed a window.\n${browser.lastWords()}`)
    })
  const version = Number(/Chrome\/(\d+)/.exec(userAgent)?.[1])
  if (version >= OLDEST_VERSION) return
  await browser.close()
  throw new Error(
    `QuartzMill needs version ${OLDEST_VERSION} of the browser or later, and found version ${version}. Update the browser and start again.`,
  )
}
