import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { AsyncEntry, Entry } from '@napi-rs/keyring'
import { KeyStoreLocked } from './KeyStoreLocked'

const CIPHER = 'aes-256-gcm'
const KEY_LENGTH = 32
const NONCE_LENGTH = 12
const TAG_LENGTH = 16

/** The one entry of the system's key store that keeps the user's key. */
export interface KeyStore {
  getPassword(): string | null
  setPassword(password: string): void
}

type PasswordQuestion = () => Promise<string | null>

/** What D-Bus says on a Linux without a key store. */
const NO_KEY_STORE =
  /autolaunch|failed to connect to socket|not provided by any|no (dbus session|secret service)/i

function unusable(cause: unknown): Error {
  const isMissing = NO_KEY_STORE.test(String(cause))
  return isMissing ? new Error("The system's key store can't be used.", { cause }) : new KeyStoreLocked(cause)
}

function readKey(password: string): Buffer | Error {
  const key = Buffer.from(password, 'base64')
  return key.length === KEY_LENGTH ? key : new Error("QuartzMill's key in the system's key store is damaged.")
}

/**
 * Protects texts with a key from the key store. One that refused is asked no more, so that a user who declined to
 * unlock it isn't asked again before the next start.
 */
export function createTextProtection(openKeyStore: () => KeyStore, askForPassword?: PasswordQuestion) {
  let found: Buffer | Error | undefined

  function findKey(make: boolean): Buffer | Error | undefined {
    try {
      const store = openKeyStore()
      const known = store.getPassword()
      if (known !== null) return readKey(known)
      if (!make) return undefined
      const key = randomBytes(KEY_LENGTH)
      store.setPassword(key.toString('base64'))
      return key
    } catch (cause) {
      return unusable(cause)
    }
  }

  function requireKey({ make }: { make: boolean }): Buffer {
    found ??= findKey(make)
    if (!found) throw new Error("The system's key store holds no key of QuartzMill's.")
    if (found instanceof Error) throw found
    return found
  }

  return {
    /** Finds the key that is there without holding up the process. Makes none: that takes turns. */
    async fetchKey(): Promise<void> {
      const answer = await askForPassword?.().then(
        password => (password === null ? undefined : readKey(password)),
        unusable,
      )
      found ??= answer
    },

    /**
     * False where the system has no key store that outlives the session, or the user keeps it locked. Makes the key
     * where there is none, so copies of the application that might do so at the same moment have to take turns.
     */
    canProtectText(): boolean {
      found ??= findKey(true)
      return !(found instanceof Error)
    },

    protectText(text: string): Buffer {
      const nonce = randomBytes(NONCE_LENGTH)
      const cipher = createCipheriv(CIPHER, requireKey({ make: true }), nonce, { authTagLength: TAG_LENGTH })
      const hidden = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([nonce, cipher.getAuthTag(), hidden])
    },

    /** Fails on bytes that were altered, or protected by another user or on another machine. */
    unprotectText(bytes: Buffer): string {
      const nonce = bytes.subarray(0, NONCE_LENGTH)
      const tag = bytes.subarray(NONCE_LENGTH, NONCE_LENGTH + TAG_LENGTH)
      const decipher = createDecipheriv(CIPHER, requireKey({ make: false }), nonce, {
        authTagLength: TAG_LENGTH,
      })
      decipher.setAuthTag(tag)
      const text = decipher.update(bytes.subarray(NONCE_LENGTH + TAG_LENGTH))
      return Buffer.concat([text, decipher.final()]).toString('utf8')
    },
  }
}

/** The kernel's keyring, which would serve on Linux as well, forgets everything when the machine restarts. */
const ENTRY = ['QuartzMill', 'Local encryption key', { linux: { store: 'secret-service' } }] as const

export const { fetchKey, canProtectText, protectText, unprotectText } = createTextProtection(
  () => new Entry(...ENTRY),
  async () => new AsyncEntry(...ENTRY).getPassword(),
)
