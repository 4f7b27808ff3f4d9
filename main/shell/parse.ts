import type { z } from 'zod'

/** The checked value. Fails with sentences that a person can read, not with the schema's own report. */
export function parse<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  const { success, data, error } = schema.safeParse(value)
  if (success) return data
  throw new Error(error.issues.map(describeIssue).join('\n'))
}

/** A record's own rules speak for themselves; the others need the field's name. */
function describeIssue({ code, path, message }: z.core.$ZodIssue): string {
  return path.length === 0 || code === 'custom' ? message : `${path.join('.')}: ${message}`
}
