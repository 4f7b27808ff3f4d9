import {
  closeSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readlinkSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { dataFolder } from '../folders'

const LEAVING_TIME_MS = 1000
const STARTING_TIME_MS = 60_000

/** Profiles that are deleted with the end of their browser lie in folders whose names begin like this. */
const PASSING_PREFIX = 'quartzmill-profile-'

/** Nothing typed into the application may end up in the browser's own stores, API tokens least of all. */
const PREFERENCES = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
}

export interface Profile {
  folder: string
  /** Tells, once the browser has ended, whether another copy's browser took the profile at the same moment. */
  isTaken(): Promise<boolean>
  /** To be called once the browser has ended. */
  release(): Promise<void>
}

/**
 * The application's own browser profile. Chromium allows one process a profile, so a second copy of the
 * application gets a passing one.
 */
export async function takeProfile(): Promise<Profile> {
  const folder = join(dataFolder(), 'browser')
  await removeLeftProfiles()
  if (!(await isInUse(folder))) {
    // A lock left by a browser that was killed under another host name would make the next one ask the user.
    rmSync(join(folder, 'SingletonLock'), { force: true })
    forgetTexts(folder)
    writePreferences(folder)
    const isTaken = async () => hasBrowser(folder)
    return {
      folder,
      isTaken,
      async release() {
        if (!(await isTaken())) forgetTexts(folder)
      },
    }
  }
  const passing = mkdtempSync(join(tmpdir(), PASSING_PREFIX))
  writePreferences(passing)
  return {
    folder: passing,
    isTaken: async () => false,
    release: async () => rmSync(passing, { recursive: true, force: true, maxRetries: 5 }),
  }
}

function writePreferences(folder: string): void {
  const file = join(folder, 'Default', 'Preferences')
  if (existsSync(file)) return
  mkdirSync(join(folder, 'Default'), { recursive: true, mode: 0o700 })
  writeFileSync(file, JSON.stringify(PREFERENCES))
}

/**
 * To bring back its windows after a crash, the browser keeps what was typed into them, drafts included. One that was
 * killed leaves all of it behind.
 */
function forgetTexts(folder: string): void {
  const own = join(folder, 'Default')
  const names = existsSync(own) ? readdirSync(own) : []
  // "Sessions", "Sessions_Encrypted" (with a key that everybody knows) and "Session Storage".
  for (const name of names.filter(name => name.startsWith('Session')))
    rmSync(join(own, name), { recursive: true, force: true, maxRetries: 5 })
}

/** Deletes the passing profiles of copies that were killed, with all that was typed into them. */
async function removeLeftProfiles(): Promise<void> {
  for (const name of readdirSync(tmpdir()).filter(name => name.startsWith(PASSING_PREFIX))) {
    const folder = join(tmpdir(), name)
    try {
      const isStarting = Date.now() - statSync(folder).mtimeMs < STARTING_TIME_MS
      if (!isStarting && !(await hasBrowser(folder))) rmSync(folder, { recursive: true, force: true })
    } catch {
      // The folder is somebody else's, or just going away.
    }
  }
}

/** The browser of an application that was closed a moment ago gets the time to leave. */
async function isInUse(folder: string): Promise<boolean> {
  for (let waited = 0; waited < LEAVING_TIME_MS; waited += 100) {
    if (!(await hasBrowser(folder))) return false
    await wait(100)
  }
  return true
}

function hasBrowser(folder: string): Promise<boolean> | boolean {
  return process.platform === 'win32' ? isLocked(join(folder, 'lockfile')) : isListening(folder)
}

function isLocked(file: string): boolean {
  if (!existsSync(file)) return false
  try {
    closeSync(openSync(file, 'r+'))
    return false
  } catch {
    return true
  }
}

/** A running browser listens on the socket that its profile links to; after a kill only the link remains. */
function isListening(folder: string): Promise<boolean> {
  let socket: string
  try {
    socket = readlinkSync(join(folder, 'SingletonSocket'))
  } catch {
    return Promise.resolve(false)
  }
  return new Promise(resolve => {
    const connection = connect(socket)
    connection.on('connect', () => {
      connection.destroy()
      resolve(true)
    })
    connection.on('error', () => resolve(false))
  })
}
