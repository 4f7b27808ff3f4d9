import { z } from 'zod'
import { cloudAuthStateSchema } from '../../../shared/cloud/cloudAccount'
import { parse } from '../../../shared/parse'

const cloudSessionRecordSchema = z.object({
  /** Names this installation to the cloud, from one sign-in to the next. */
  installationId: z.string().min(1),
  accessToken: z.string().min(1).optional(),
  expiresAt: z.iso.datetime().optional(),
  user: cloudAuthStateSchema.shape.user,
  device: cloudAuthStateSchema.shape.device,
})
export type CloudSessionRecord = z.output<typeof cloudSessionRecordSchema>

export interface SessionStoreOptions {
  /** Whether the system can keep the session secret; without that it is never written. */
  persistent: boolean
  encrypt(text: string): Buffer
  decrypt(bytes: Buffer): string
  /** Gives nothing where there is no file. */
  read(): Buffer | undefined
  write(bytes: Buffer): void
  remove(): void
}

export class EncryptedSessionStore {
  private memory?: CloudSessionRecord

  constructor(private readonly options: SessionStoreOptions) {}

  mode(): 'persistent' | 'session-only' {
    return this.options.persistent ? 'persistent' : 'session-only'
  }

  /** A file that can't be read counts as signed out: it may come from another machine. */
  load(): CloudSessionRecord | undefined {
    if (this.memory || !this.options.persistent) return this.memory
    const bytes = this.options.read()
    if (!bytes) return undefined
    try {
      this.memory = cloudSessionRecordSchema.parse(JSON.parse(this.options.decrypt(bytes)))
    } catch {
      this.options.remove()
    }
    return this.memory
  }

  save(record: CloudSessionRecord): void {
    const checked = parse(cloudSessionRecordSchema, record)
    if (this.options.persistent) this.options.write(this.options.encrypt(JSON.stringify(checked)))
    this.memory = checked
  }

  /** Keeps only what names this installation. */
  clearSession(): void {
    const record = this.load()
    if (record) this.save({ installationId: record.installationId })
  }
}
