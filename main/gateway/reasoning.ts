/** What a model thought, as its maker wants it back. Most of it only the maker can read. */
export type ReasoningDetail = Record<string, unknown>

/** The texts that arrive in pieces. */
const GROWING = ['text', 'summary', 'data']

/** Adds the next piece of a stream to what the model thought so far. */
export function addReasoning(details: ReasoningDetail[], piece: ReasoningDetail): void {
  const latest = details.at(-1)
  if (!latest || !continues(latest, piece)) {
    details.push({ ...piece })
    return
  }
  for (const [key, value] of Object.entries(piece)) {
    const before = latest[key]
    if (GROWING.includes(key) && typeof before === 'string' && typeof value === 'string')
      latest[key] = before + value
    // A signature comes in a piece of its own, which says nothing else.
    else latest[key] = value ?? before
  }
}

function continues(latest: ReasoningDetail, { type, index, id }: ReasoningDetail): boolean {
  return latest.type === type && latest.index === index && (!id || !latest.id || id === latest.id)
}
