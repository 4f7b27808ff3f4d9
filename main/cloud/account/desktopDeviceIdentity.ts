/*
 * Names the computer and its platform for the cloud; any platform other than win32 or linux counts
 * as darwin.
 */
import { hostname } from 'node:os'

export interface DeviceIdentity {
  label: string
  platform: string
}

/** What the cloud calls this computer. */
export function desktopDeviceIdentity(): DeviceIdentity {
  const platform = ['win32', 'linux'].includes(process.platform) ? process.platform : 'darwin'
  return { label: hostname() || 'QuartzMill Desktop', platform }
}
