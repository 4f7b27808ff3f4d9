import { isSecureAddress } from './isSecureAddress'

/**
 * Where a service answers, without a slash at the end: the address that the environment's setting of that name holds,
 * or its own one.
 */
export function serviceAddress(name: string, ownAddress: string, setting = process.env[name]): string {
  const address = setting?.trim()
  if (!address) return ownAddress
  if (!isSecureAddress(address)) throw new Error(`${name} must be an HTTPS address.`)
  return address.replace(/\/+$/, '')
}
