/** An open ticket that has not moved for so long is stuck. */
export const STUCK_DAYS = 5
