import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'

/** A program that opens an address as the user's browser does, for an application that is given this PATH. */
export function makeTestBrowser(): { PATH: string; remove(): void } {
  const folder = mkdtempSync(join(tmpdir(), 'quartzmill-browser-'))
  const path = join(folder, process.platform === 'darwin' ? 'open' : 'xdg-open')
  writeFileSync(path, `#!/bin/sh\nexec "${process.execPath}" -e 'fetch(process.argv[1])' "$1"\n`)
  chmodSync(path, 0o755)
  return {
    PATH: `${folder}${delimiter}${process.env.PATH}`,
    remove: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }),
  }
}
