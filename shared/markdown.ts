/*
 * Tags a text as Markdown; a record naming another format fails.
 */
import { z } from 'zod'

export const markdownSchema = z.object({ format: z.literal('markdown'), body: z.string() })
