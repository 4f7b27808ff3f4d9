import { accessSync, constants, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'

/** Where each system keeps the browsers of the Chromium family. */
const PLACES: Partial<Record<NodeJS.Platform, () => string[]>> = {
  darwin: () =>
    ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'].flatMap(name =>
      ['/Applications', join(homedir(), 'Applications')].map(folder =>
        join(folder, `${name}.app`, 'Contents', 'MacOS', name),
      ),
    ),
  win32: () =>
    [
      ['Google', 'Chrome', 'Application', 'chrome.exe'],
      ['Chromium', 'Application', 'chrome.exe'],
      ['Microsoft', 'Edge', 'Application', 'msedge.exe'],
      ['BraveSoftware', 'Brave-Browser', 'Application', 'brave.exe'],
    ].flatMap(path =>
      [process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA]
        .filter(folder => folder !== undefined)
        .map(folder => join(folder, ...path)),
    ),
}

/** Chromium comes last: as a snap it has no access to the data folder, and Ubuntu has it only so. */
const COMMANDS = [
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
  'brave-browser',
  'chromium',
  'chromium-browser',
]

/** The first installed browser of the Chromium family; `CHROME_PATH` names another. */
export function findBrowser(): { path: string } | undefined {
  const named = process.env.CHROME_PATH
  const candidates = named ? [named] : (PLACES[process.platform]?.() ?? commandPlaces())
  const path = candidates.find(isProgram)
  return path ? { path } : undefined
}

function commandPlaces(): string[] {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean)
  return COMMANDS.flatMap(name => folders.map(folder => join(folder, name)))
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}
