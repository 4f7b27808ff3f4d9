const THIS_MACHINE = ['localhost', '127.0.0.1', '[::1]']

/** Credentials go only where nobody on the way can read them: over HTTPS, or to this machine. */
export function isSecureAddress(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  return protocol === 'https:' || (protocol === 'http:' && THIS_MACHINE.includes(hostname))
}
