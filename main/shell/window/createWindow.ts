/*
 * Opens the application's window in the theme and icon of the active workspace. A theme that the
 * catalogue doesn't list counts as light. The bridge is handed over as text, so a script that
 * can't be read fails before any window opens.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { openWindow } from '../../../platform'
import { themeBackground, themeCatalog } from '../../../shared/workspaces/themes'
import { getPreferences } from '../workspaces/preferences'
import { appIconVariantPath } from './appIcon'
import { buildFolder } from './buildFolder'

export async function createWindow(): Promise<void> {
  const { theme, appIcon } = getPreferences()
  await openWindow({
    title: 'QuartzMill',
    width: 1440,
    height: 920,
    minWidth: 1120,
    minHeight: 720,
    background: themeBackground(theme),
    dark: themeCatalog.some(({ id, mode }) => id === theme && mode === 'dark'),
    icon: appIconVariantPath(appIcon),
    pageFolder: join(buildFolder, 'page'),
    bridge: readFileSync(join(buildFolder, 'bridge.js'), 'utf8'),
  })
}
