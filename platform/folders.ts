import { homedir } from 'node:os'
import { join } from 'node:path'

/** The per-user data folder; `QUARTZMILL_DATA_FOLDER` names another. */
export function dataFolder(): string {
  if (process.env.QUARTZMILL_DATA_FOLDER) return process.env.QUARTZMILL_DATA_FOLDER
  const home = homedir()
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support', 'QuartzMill')
  if (process.platform === 'win32')
    return join(process.env.APPDATA ?? join(home, 'AppData', 'Roaming'), 'QuartzMill')
  return join(process.env.XDG_CONFIG_HOME ?? join(home, '.config'), 'QuartzMill')
}
