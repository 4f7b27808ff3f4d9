import type { z } from 'zod'

/**
 * Bounds the length of a text in UTF-16 code units, which is how the page's fields and the services count.
 * zod's own `min` and `max` count code points, and would let through twice as much of some scripts.
 */
export function characters(minimum: number, maximum = Number.POSITIVE_INFINITY): z.core.CheckFn<string> {
  return ({ value, issues }) => {
    const bounds = { origin: 'string', inclusive: true, input: value }
    if (value.length < minimum) issues.push({ code: 'too_small', minimum, ...bounds })
    if (value.length > maximum) issues.push({ code: 'too_big', maximum, ...bounds })
  }
}
