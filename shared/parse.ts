import type { z } from 'zod'

/** The checked value. Fails with sentences that a person can read, not with the schema's own report. */
export function parse<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  const { success, data, error } = schema.safeParse(value)
  if (success) return data
  throw new Error([...new Set(error.issues.map(describeIssue))].join('\n'))
}

/** A record's own rules speak for themselves; the others need the field's name. */
function describeIssue(issue: z.core.$ZodIssue): string {
  const { code, path, message } = issue
  if (path.length === 0 || code === 'custom') return message
  const name = nameField(path)
  // These are what people get wrong in a form, whose fields are named alike.
  if (code === 'too_small' && issue.origin === 'string' && issue.minimum === 1)
    return `The ${name} is missing.`
  if (code === 'too_small' && issue.origin === 'string')
    return `The ${name} is too short: it needs at least ${issue.minimum} characters.`
  if (code === 'too_big' && issue.origin === 'string')
    return `The ${name} is too long: it may have at most ${issue.maximum} characters.`
  if (code === 'too_big' && issue.origin === 'array')
    return `There are too many ${name}: at most ${issue.maximum} are possible.`
  if (code === 'too_small' && issue.origin !== 'array')
    return `The ${name} must be at least ${issue.minimum}.`
  if (code === 'too_big' && issue.origin !== 'array') return `The ${name} must be at most ${issue.maximum}.`
  if (code === 'invalid_type' && issue.expected === 'int') return `The ${name} must be a whole number.`
  if (code === 'invalid_format' && issue.format === 'email') return `The ${name} is not a valid address.`
  return `${path.join('.')}: ${message}`
}

/** Where it lies in the record is no concern of a person's: "patch.labels.0" is a label. */
function nameField(path: readonly PropertyKey[]): string {
  const field = String(path.findLast(key => typeof key === 'string'))
  const words = field.replace(/[A-Z]/g, letter => ` ${letter.toLowerCase()}`).replace(/\bapi\b/, 'API')
  return typeof path.at(-1) === 'number' ? words.replace(/s$/, '') : words
}
