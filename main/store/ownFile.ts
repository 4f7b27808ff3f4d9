import { lstatSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { dataFolder } from '../../platform/folders'

/**
 * Where a file lies today that was stored with its full path. The data folder may have been copied or moved since, also
 * from another system: only the last `parts` of the path still hold. Empty, where no file ever is, when they lead out
 * of the folder.
 */
export function ownPath(storedPath: string, parts: number): string {
  const place = storedPath.split(/[/\\]/).slice(-parts)
  const isBelow = place.length === parts && !place.some(part => ['', '.', '..'].includes(part))
  return isBelow ? join(dataFolder(), ...place) : ''
}

/**
 * Where a recording, a picture or a clip lies today. Empty for a link, since what it leads to belongs to somebody else.
 */
export function ownFile(storedPath: string): string {
  const path = ownPath(storedPath, 2)
  return isLink(dirname(path)) || isLink(path) ? '' : path
}

const isLink = (path: string) => lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() ?? false
