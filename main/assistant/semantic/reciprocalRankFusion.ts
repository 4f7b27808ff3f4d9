/** An item that stands in several lists is recognized by its type and id together. */
interface Listed {
  type: string
  id: string
}

/**
 * Makes one list out of several, each with its best first: what stands high in many of them comes first. The greater
 * `k` is, the less it counts to be the very first of a list.
 */
export function reciprocalRankFusion<Item extends Listed>(
  lists: readonly (readonly Item[])[],
  k = 60,
): (Item & { score: number })[] {
  const fused = new Map<string, Item & { score: number }>()
  for (const list of lists)
    for (const [place, item] of list.entries()) {
      const key = `${item.type}:${item.id}`
      const known = fused.get(key) ?? { ...item, score: 0 }
      known.score += 1 / (k + place + 1)
      fused.set(key, known)
    }
  return [...fused.values()].sort((a, b) => b.score - a.score)
}
