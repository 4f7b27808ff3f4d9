import { z } from 'zod'
import { characters } from './characters'

/** A key or token of somebody's own. Blanks around it belong to where it was copied from, and git would send them along. */
export const pastedKeySchema = z.string().trim().check(characters(8))
