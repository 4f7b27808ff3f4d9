import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/** The per-user data folder; `QUARTZMILL_DATA_FOLDER` names another. */
export function dataFolder(): string {
  if (process.env.QUARTZMILL_DATA_FOLDER) return process.env.QUARTZMILL_DATA_FOLDER
  const home = homedir()
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support', 'QuartzMill')
  if (process.platform === 'win32')
    return join(process.env.APPDATA ?? join(home, 'AppData', 'Roaming'), 'QuartzMill')
  return join(configFolder(), 'QuartzMill')
}

export function downloadsFolder(): string {
  return (process.platform === 'linux' && chosenDownloadsFolder()) || join(homedir(), 'Downloads')
}

function configFolder(): string {
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
}

/** Linux desktops translate the folder's name, and note it where every program can look it up. */
function chosenDownloadsFolder(): string | undefined {
  try {
    const folders = readFileSync(join(configFolder(), 'user-dirs.dirs'), 'utf8')
    return /^XDG_DOWNLOAD_DIR="(.+)"$/m.exec(folders)?.[1]?.replace('$HOME', homedir())
  } catch {
    return undefined
  }
}
