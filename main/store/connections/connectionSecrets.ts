import { createCipheriv, createDecipheriv, randomBytes, randomUUID } from 'node:crypto'
import { KeyStoreLocked } from '../../../platform/KeyStoreLocked'
import { keyAnswered } from '../../../platform/keyQuestion'
import { canProtectText, protectText, unprotectText } from '../../../platform/textProtection'
import { logMain } from '../../log'
import { inTransaction, statement } from '../database'

const cipherAlgorithm = 'aes-256-gcm'
const credentialKeyId = 'default'
const KEY_LENGTH = 32
const NONCE_LENGTH = 12
const TAG_LENGTH = 16

/** Where the system can't protect the data key, secrets stay in memory and are gone when the application closes. */
const sessionSecrets = new Map<string, Map<string, string>>()
let warned = false

const UPSERT_SECRET = `
  INSERT INTO credential_secrets (connection_id, name, nonce_base64, ciphertext_base64, tag_base64, updated_at)
  VALUES (@connectionId, @name, @nonce, @ciphertext, @tag, @now)
  ON CONFLICT (connection_id, name) DO UPDATE SET
    nonce_base64 = excluded.nonce_base64, ciphertext_base64 = excluded.ciphertext_base64,
    tag_base64 = excluded.tag_base64, updated_at = excluded.updated_at`

export function storeSecret(connectionId: string, name: string, value: string): void {
  // Copies of the application take turns here, so that all of them agree on the keys they make.
  const key = inTransaction(() => (canProtectText() ? (openCredentialKey() ?? createKey()) : undefined))
  if (!key) {
    keepForSession(connectionId, name, value)
    return
  }
  const nonce = randomBytes(NONCE_LENGTH)
  const cipher = createCipheriv(cipherAlgorithm, key, nonce, { authTagLength: TAG_LENGTH })
  cipher.setAAD(credentialKey(connectionId, name))
  const ciphertext = Buffer.concat([cipher.update(value, 'utf8'), cipher.final()])
  statement(UPSERT_SECRET).run({
    connectionId,
    name,
    nonce: nonce.toString('base64'),
    ciphertext: ciphertext.toString('base64'),
    tag: cipher.getAuthTag().toString('base64'),
    now: new Date().toISOString(),
  })
}

interface SecretRow {
  nonce: string
  ciphertext: string
  tag: string
}

const SELECT_SECRET = `
  SELECT nonce_base64 AS nonce, ciphertext_base64 AS ciphertext, tag_base64 AS tag
  FROM credential_secrets WHERE connection_id = ? AND name = ?`

/**
 * Nothing for a secret that isn't there, or whose key can't be opened any more: it has to be entered anew. One that was
 * altered, or belongs to another connection, fails, and so does one behind a locked key store.
 */
export function readSecret(connectionId: string, name: string): string | undefined {
  const kept = sessionSecrets.get(connectionId)?.get(name)
  if (kept !== undefined) return kept
  const row = statement<SecretRow>(SELECT_SECRET).get(connectionId, name)
  const key = row && openCredentialKey()
  if (!key) return undefined
  const decipher = createDecipheriv(cipherAlgorithm, key, Buffer.from(row.nonce, 'base64'), {
    authTagLength: TAG_LENGTH,
  })
  decipher.setAAD(credentialKey(connectionId, name))
  decipher.setAuthTag(Buffer.from(row.tag, 'base64'))
  const text = decipher.update(Buffer.from(row.ciphertext, 'base64'))
  try {
    return Buffer.concat([text, decipher.final()]).toString('utf8')
  } catch (error) {
    // Then it was written under the key that is lost.
    if (hasLostKey()) return undefined
    throw error
  }
}

/**
 * Reads a secret once the system has answered for its key store. People may have to unlock that first, and `readSecret`
 * would hold up the whole process until they do.
 */
export async function awaitSecret(connectionId: string, name: string): Promise<string | undefined> {
  await keyAnswered()
  return readSecret(connectionId, name)
}

/** Whether anything was ever stored that only the system's key store can open. */
export const hasCredentialKey = () => storedKey() !== undefined

/** Whether some of its secrets will be gone when the application closes. */
export function hasSessionSecrets(connectionId: string): boolean {
  return sessionSecrets.has(connectionId)
}

export function deleteSecrets(connectionId: string): void {
  sessionSecrets.delete(connectionId)
  statement('DELETE FROM credential_secrets WHERE connection_id = ?').run(connectionId)
}

/** Binds a ciphertext to its row: it opens under no other connection or name. */
function credentialKey(connectionId: string, name: string): Buffer {
  return Buffer.from(`${connectionId}:${name}`)
}

function keepForSession(connectionId: string, name: string, value: string): void {
  const secrets = sessionSecrets.get(connectionId) ?? new Map<string, string>()
  sessionSecrets.set(connectionId, secrets.set(name, value))
  if (!warned)
    logMain(
      'warn',
      'store.secrets',
      "The system's key store can't be used: credentials are forgotten when the application closes",
    )
  warned = true
}

function storedKey(): Buffer | undefined {
  const text = statement<string>('SELECT key_base64 FROM credential_key WHERE id = ?')
    .pluck()
    .get(credentialKeyId)
  return text === undefined ? undefined : Buffer.from(text, 'base64')
}

/** The one key of the database. Nothing where there is none, or the system's key store has no key for it. */
function openCredentialKey(): Buffer | undefined {
  const stored = storedKey()
  if (!stored) return undefined
  if (stored.length === KEY_LENGTH) {
    protectEarlierKey(stored)
    return stored
  }
  try {
    return Buffer.from(unprotectText(stored), 'base64')
  } catch (error) {
    if (error instanceof KeyStoreLocked) throw error
    return undefined
  }
}

/** An earlier version stored the key itself. */
function protectEarlierKey(key: Buffer): void {
  inTransaction(() => {
    if (!canProtectText()) return
    statement('UPDATE credential_key SET key_base64 = ? WHERE id = ?').run(protectKey(key), credentialKeyId)
  })
}

/**
 * A key of another machine, or of a key store that was reset, must not keep the user from connecting anew: it is put
 * aside. What was written under it then reads as missing.
 */
function createKey(): Buffer {
  statement('UPDATE credential_key SET id = ? WHERE id = ?').run(randomUUID(), credentialKeyId)
  const key = randomBytes(KEY_LENGTH)
  statement('INSERT INTO credential_key (id, key_base64, created_at) VALUES (?, ?, ?)').run(
    credentialKeyId,
    protectKey(key),
    new Date().toISOString(),
  )
  return key
}

function protectKey(key: Buffer): string {
  return protectText(key.toString('base64')).toString('base64')
}

function hasLostKey(): boolean {
  return !!statement('SELECT 1 FROM credential_key WHERE id <> ?').get(credentialKeyId)
}
