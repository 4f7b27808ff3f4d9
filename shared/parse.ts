import type { z } from 'zod'

/** The checked value. Fails with sentences that a person can read, not with the schema's own report. */
export function parse<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  const { success, data, error } = schema.safeParse(value)
  if (success) return data
  throw new Error(error.issues.map(describeIssue).join('\n'))
}

/** A record's own rules speak for themselves; the others need the field's name. */
function describeIssue(issue: z.core.$ZodIssue): string {
  const { code, path, message } = issue
  if (path.length === 0 || code === 'custom') return message
  const field = path.join('.')
  // These are what people get wrong in a form, whose fields are named alike.
  const words = field.replace(/[A-Z]/g, letter => ` ${letter.toLowerCase()}`).replace(/\bapi\b/, 'API')
  if (code === 'too_small' && issue.origin === 'string' && issue.minimum === 1)
    return `The ${words} is missing.`
  if (code === 'too_small' && issue.origin === 'string')
    return `The ${words} is too short: it needs at least ${issue.minimum} characters.`
  if (code === 'too_big' && issue.origin === 'string')
    return `The ${words} is too long: it may have at most ${issue.maximum} characters.`
  if (code === 'invalid_format' && issue.format === 'email') return `The ${words} is not a valid address.`
  return `${field}: ${message}`
}
