/**
 * Where a service answers, without a slash at the end: the address that the environment's setting of that name holds,
 * or its own one. A key goes there, so it has to be HTTPS, or this machine.
 */
export function serviceAddress(name: string, ownAddress: string, setting = process.env[name]): string {
  const address = setting?.trim()
  if (!address) return ownAddress
  const url = URL.canParse(address) ? new URL(address) : undefined
  if (url?.protocol !== 'https:' && !(url?.protocol === 'http:' && url.hostname === 'localhost'))
    throw new Error(`${name} must be an HTTPS address.`)
  return address.replace(/\/+$/, '')
}
