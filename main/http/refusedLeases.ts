/** Tokens of the cloud account's leases that a service refused: a lease may be taken back before it runs out. */
const refused = new Set<string>()

/** Notes what a refused request was signed with. Tells whether another lease may do better. */
export function noteRefusedLease({ authorization = '' }: Record<string, string>): boolean {
  const [scheme, token] = authorization.split(' ')
  // People's own tokens are sent in another way.
  if (scheme !== 'Bearer' || !token) return false
  refused.add(token)
  return true
}

export const isLeaseRefused = (token: string) => refused.has(token)
