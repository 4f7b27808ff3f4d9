export const DAY_MS = 86_400_000

/** An open ticket that has not moved for so long is stuck. */
export const STUCK_DAYS = 5
