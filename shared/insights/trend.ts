import { z } from 'zod'

/** How a figure stands against the same figure of the time before. */
export const trendSchema = z.enum(['up', 'down', 'flat'])
export type Trend = z.output<typeof trendSchema>
