import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'brave-browser',
  'microsoft-edge',
]

/** The first installed browser of the Chromium family; `CHROME_PATH` names another. */
export function findBrowser(): { path: string } | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const candidates = [
    process.env.CHROME_PATH,
    ...NAMES.flatMap(name => folders.map(folder => join(folder, name))),
  ]
  const path = candidates.find(candidate => candidate && isExecutable(candidate))
  return path ? { path } : undefined
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}
