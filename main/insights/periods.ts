/** An open ticket that hasn't moved for this many days is stuck. */
export const STUCK_DAYS = 5
