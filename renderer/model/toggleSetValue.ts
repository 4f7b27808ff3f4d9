/** A copy of the set that holds the value if the set does not, and the other way round. */
export function toggleSetValue<Value>(set: ReadonlySet<Value>, value: Value): Set<Value> {
  const next = new Set(set)
  if (!next.delete(value)) next.add(value)
  return next
}
