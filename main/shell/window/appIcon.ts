import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { openWindows } from '../../../platform'
import type { AppIconId } from '../../../shared/workspaces/preferences'
import { buildFolder } from './buildFolder'

export function appIconVariantPath(variant: AppIconId): string {
  return join(buildFolder, 'page', 'app-icons', `${variant}.png`)
}

/** A picture that is missing leaves the windows the icon they have. */
export function applyAppIcon(variant: AppIconId): void {
  const file = appIconVariantPath(variant)
  if (existsSync(file)) for (const window of openWindows()) window.setIcon(file)
}
