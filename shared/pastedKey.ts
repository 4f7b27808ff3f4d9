import { z } from 'zod'
import { characters } from './characters'

/**
 * A key or token of somebody's own. Blanks and invisible characters are taken out, since they belong to the place that
 * it was copied from: git would send them along, and no header can hold some of them.
 */
export const pastedKeySchema = z
  .string()
  .overwrite(key => key.replaceAll(/[\s\p{Cf}]/gu, ''))
  .check(characters(8))
