import { z } from 'zod'

/** A yes or no in a reply that is read leniently: whatever arrives counts by its truth value. */
export const truthValue = z.coerce.boolean<boolean | undefined>().prefault(false)
