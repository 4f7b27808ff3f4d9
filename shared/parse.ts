import type { z } from 'zod'

/** The checked value. Fails with sentences that a person can read, not with the schema's own report. */
export function parse<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  const { success, data, error } = schema.safeParse(value)
  if (success) return data
  throw new Error([...new Set(error.issues.map(describeIssue))].join('\n'))
}

/** Rules that a schema words itself are told as they stand. The others need the field's name. */
function describeIssue(issue: z.core.$ZodIssue): string {
  const { code, path, message } = issue
  if (path.length === 0 || code === 'custom') return message
  const name = nameField(path)
  // People make these mistakes in forms, where the fields go by the same names.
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

/** People read the field's name without its place in the record: "patch.labels.0" is a label. */
function nameField(path: readonly PropertyKey[]): string {
  const field = String(path.findLast(key => typeof key === 'string'))
  const words = field.replace(/[A-Z]/g, letter => ` ${letter.toLowerCase()}`).replace(/\bapi\b/, 'API')
  return typeof path.at(-1) === 'number' ? words.replace(/s$/, '') : words
}
