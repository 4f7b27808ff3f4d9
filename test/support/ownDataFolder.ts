import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'

// What tests log, or store without a store of their own, must not end up in the data of whoever runs them.
const folder = mkdtempSync(join(tmpdir(), 'quartzmill-own-'))
process.env.QUARTZMILL_DATA_FOLDER = folder
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
