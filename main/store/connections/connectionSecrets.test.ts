/*
 * Checks how secrets of connections survive restarts, locked or absent key stores and a change of
 * machine. Each simulated start loads the modules anew over the same database file and gives them
 * a fake key store, so that what a later start can read must come from the file and that key
 * store. Passing the same fake again means the same machine, and a new one means another. The
 * tests look into the tables directly to see what was really written.
 */
import Database from 'better-sqlite3'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type * as TextProtection from '../../../platform/textProtection'

import { getDb } from '../database'
import { openTestStore, reopenTestStore } from '../testing/openTestStore'

/**
 * Replaced by each start. The mock below looks it up at the moment of a call, so the modules use
 * the protection of the latest start.
 */
let protection: ReturnType<typeof TextProtection.createTextProtection>

vi.mock('../../../platform/textProtection', async importOriginal => ({
  ...(await importOriginal<typeof TextProtection>()),
  canProtectText: () => protection.canProtectText(),
  protectText: (text: string) => protection.protectText(text),
  unprotectText: (bytes: Buffer) => protection.unprotectText(bytes),
}))

/** What a system's key store holds for the application, on one machine. */
function keyStore() {
  // Lives as long as the returned object, and so outlasts the starts that share it.
  let password: string | null = null
  return {
    getPassword: () => password,
    setPassword: (text: string) => {
      password = text
    },
  }
}

const refusing = (reason: string) => ({
  getPassword(): null {
    throw new Error(reason)
  },
  setPassword() {},
})
/**
 * This store and the next fail in the same way and differ only in their message, yet the outcomes
 * differ: a stored secret throws behind a locked store and reads as undefined where there is none.
 */
const locked = refusing('Secret Service: unlock prompt was dismissed')
const missing = refusing(
  'DBus error: The name org.freedesktop.secrets was not provided by any .service files',
)

/** A start of the application: its memory is empty, its file and the system's key store are as they were. */
async function start(store: TextProtection.KeyStore) {
  reopenTestStore()
  // Without this, the import below would return the module already loaded, with whatever it still
  // remembers from the start before.
  vi.resetModules()
  // Windows deletes no file that is still open, and the modules loaded anew open it for themselves.
  const { closeDb } = await import('../database')
  onTestFinished(closeDb)
  // The plain import would give the mocked module; the real factory is needed to build what the
  // mock passes calls to.
  const { createTextProtection } = await vi.importActual<typeof TextProtection>(
    '../../../platform/textProtection',
  )
  protection = createTextProtection(() => store)
  return import('./connectionSecrets')
}

const keyRow = () => getDb().prepare(`SELECT * FROM credential_key WHERE id = 'default'`).get()

beforeEach(() => void openTestStore())

test('keeps secrets encrypted under one key that the system protects', async () => {
  const machine = keyStore()
  const first = await start(machine)
  // Reading a secret that isn't there gives undefined and leaves the key table empty. The key
  // comes with the first secret that is stored.
  expect(first.readSecret('jira', 'apiToken')).toBeUndefined()
  expect(keyRow()).toBeUndefined()

  first.storeSecret('jira', 'apiToken', 'öffne dich')
  // An empty secret is still a stored one and must not read as undefined.
  first.storeSecret('jira', 'empty', '')
  const again = await start(machine)
  expect(again.readSecret('jira', 'apiToken')).toBe('öffne dich')
  expect(again.readSecret('jira', 'empty')).toBe('')

  const row = () => getDb().prepare(`SELECT * FROM credential_secrets WHERE name = 'apiToken'`).get()
  const before = row() as { nonce_base64: string }
  // Even the same text gets a new nonce, since one key must not encrypt twice with the same one.
  again.storeSecret('jira', 'apiToken', 'öffne dich')
  expect((row() as typeof before).nonce_base64).not.toBe(before.nonce_base64)

  // A row that is moved to another connection no longer decrypts: a secret is bound to the
  // connection it was stored for.
  getDb().exec(`UPDATE credential_secrets SET connection_id = 'gitlab' WHERE name = 'apiToken'`)
  expect(() => again.readSecret('gitlab', 'apiToken')).toThrow()
})

test('protects the key that an earlier version stored as it was', async () => {
  const machine = keyStore()
  const { storeSecret } = await start(machine)
  storeSecret('jira', 'apiToken', 'secret')
  const { key_base64 } = keyRow() as { key_base64: string }
  const plain = protection.unprotectText(Buffer.from(key_base64, 'base64'))
  // Puts the bare key into the row. The odd `created_at` shows later that the row was updated in
  // place and kept its age.
  getDb().prepare(`UPDATE credential_key SET key_base64 = ?, created_at = 'then'`).run(plain)

  // Where nothing can protect the key, it still opens what it has always opened.
  expect((await start(locked)).readSecret('jira', 'apiToken')).toBe('secret')
  expect(keyRow()).toMatchObject({ key_base64: plain })
  // The first read with a working key store is enough to replace the bare key by a protected one.
  expect((await start(machine)).readSecret('jira', 'apiToken')).toBe('secret')
  expect(keyRow()).toMatchObject({ created_at: 'then', key_base64: expect.not.stringContaining(plain) })
})

test('without a key store, secrets last until the application closes and nothing is written', async () => {
  const machine = keyStore()
  const before = await start(machine)
  before.storeSecret('gitlab', 'personalAccessToken', 'stored before')

  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const session = await start(missing)
  // The row from the earlier start can't be opened here, but without a key store it counts as
  // missing and doesn't throw.
  expect(session.readSecret('gitlab', 'personalAccessToken')).toBeUndefined()
  session.storeSecret('jira', 'apiToken', 'secret')
  session.storeSecret('jira', 'other', 'another')
  expect([session.readSecret('jira', 'apiToken'), session.readSecret('jira', 'other')]).toEqual([
    'secret',
    'another',
  ])
  // One warning for the whole session, though two secrets were stored.
  expect(warn).toHaveBeenCalledOnce()
  // The one row is that of the earlier start; both new secrets are in memory alone.
  expect(getDb().prepare('SELECT connection_id FROM credential_secrets').pluck().all()).toEqual(['gitlab'])
  session.deleteSecrets('jira')
  expect(session.readSecret('jira', 'apiToken')).toBeUndefined()

  session.storeSecret('jira', 'apiToken', 'secret')
  expect((await start(missing)).readSecret('jira', 'apiToken')).toBeUndefined()
  expect((await start(machine)).readSecret('gitlab', 'personalAccessToken')).toBe('stored before')
})

test('behind a locked key store nothing counts as missing, and what is entered anew lasts for the session', async () => {
  const machine = keyStore()
  const before = await start(machine)
  before.storeSecret('jira', 'apiToken', 'secret')
  const session = await start(locked)
  // An error and not undefined, so that a secret that is merely out of reach isn't taken for one
  // that was never entered.
  expect(() => session.readSecret('jira', 'apiToken')).toThrow(
    "Your system's key store is locked or can't be reached. Unlock it and start QuartzMill again.",
  )
  expect(session.readSecret('jira', 'never stored')).toBeUndefined()
  session.storeSecret('jira', 'apiToken', 'entered anew')
  expect(session.readSecret('jira', 'apiToken')).toBe('entered anew')
  // The entry of the locked session has left the stored row alone, so the old value is back.
  expect((await start(machine)).readSecret('jira', 'apiToken')).toBe('secret')
})

test('copies that store their first secret at the same moment agree on one key', async () => {
  const machine = keyStore()
  const { storeSecret } = await start(machine)
  // With no timeout, a locked database fails at once, where the default would wait for the lock.
  const another = new Database(getDb().name, { timeout: 0 })
  const { setPassword } = machine
  // Runs while the key is being made. `BEGIN IMMEDIATE` asks for the write lock, so its failure
  // shows that the storing copy holds that lock already.
  machine.setPassword = text => {
    // The other copy can't look for a key before this one has left it.
    expect(() => another.exec('BEGIN IMMEDIATE')).toThrow('locked')
    setPassword(text)
  }
  storeSecret('jira', 'apiToken', 'secret')
  // Proves that `setPassword` was called, and with it the check inside.
  expect(machine.getPassword()).not.toBeNull()
  another.close()
})

test('on another machine or with a new key store, services can be connected anew', async () => {
  const { storeSecret } = await start(keyStore())
  storeSecret('jira', 'apiToken', 'old')
  storeSecret('gitlab', 'personalAccessToken', 'old')

  const machine = keyStore()
  const moved = await start(machine)
  expect(moved.readSecret('jira', 'apiToken')).toBeUndefined()
  // Reading makes no key: it might not be the one that another copy stores with.
  expect(machine.getPassword()).toBeNull()
  moved.storeSecret('jira', 'apiToken', 'new')
  expect(moved.readSecret('jira', 'apiToken')).toBe('new')
  // The new key opens only what was stored with it; the old token stays unreadable until it is
  // entered again.
  expect(moved.readSecret('gitlab', 'personalAccessToken')).toBeUndefined()
  // The new key is added beside the old one, whose row is kept.
  expect(getDb().prepare('SELECT count(*) FROM credential_key').pluck().get()).toBe(2)
})
