/**
 * Looks up each id once for one list: thousands of tickets share a few statuses and people, and joining those to every
 * row takes far longer.
 */
export function lookUpOnce<Found>(lookUp: (id: string) => Found): (id: string) => Found {
  const found = new Map<string, Found>()
  return id => {
    let value = found.get(id)
    if (value === undefined) {
      value = lookUp(id)
      found.set(id, value)
    }
    return value
  }
}
