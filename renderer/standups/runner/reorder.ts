/** Moves an item to another place. Returns the same list if either place isn't in it. */
export function moveItem<Item>(items: Item[], from: number, to: number): Item[] {
  if (from === to || !(from in items) || !(to in items)) return items
  return items.toSpliced(from, 1).toSpliced(to, 0, items[from]!)
}

/** The items in a random order, each order being equally likely. */
export function shuffled<Item>(items: readonly Item[]): Item[] {
  const order = [...items]
  for (let last = order.length - 1; last > 0; last -= 1) {
    const chosen = Math.floor(Math.random() * (last + 1))
    ;[order[last], order[chosen]] = [order[chosen]!, order[last]!]
  }
  return order
}
