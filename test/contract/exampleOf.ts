/*
 * Builds one value for a zod schema by walking it from the outside in. Containers and wrappers
 * call the function again for what they hold, and plain types end the walk. A kind it does not
 * know throws, so a new one in a contract cannot go unnoticed.
 */
import { z } from 'zod'

const textsOfFormat: Partial<Record<string, string>> = {
  email: 'ada@example.com',
  url: 'https://example.com/1',
  datetime: '2026-03-01T09:00:00.000Z',
  guid: '3f0c1d7e-52a4-4b8e-9d64-0a1b2c3d4e5f',
  // The only pattern in a reply is that of a number written out.
  regex: '12',
}

/** A value that a record accepts, with every field it knows. */
export function exampleOf(schema: z.core.$ZodType): unknown {
  if (schema instanceof z.ZodObject)
    return Object.fromEntries(
      Object.entries<z.core.$ZodType>(schema.shape).map(([key, field]) => [key, exampleOf(field)]),
    )
  if (schema instanceof z.ZodArray) return [exampleOf(schema.element)]
  // A pipe is entered at its input side, as the value stands before any conversion.
  if (schema instanceof z.ZodPipe) return exampleOf(schema.in)
  // The inner value is given instead of undefined or null, so that optional fields are filled too.
  if (
    schema instanceof z.ZodOptional ||
    schema instanceof z.ZodNullable ||
    schema instanceof z.ZodDefault ||
    schema instanceof z.ZodPrefault
  )
    return exampleOf(schema.def.innerType)
  if (schema instanceof z.ZodUnion) return exampleOf(schema.options[0]!)
  if (schema instanceof z.ZodEnum) return schema.options[0]
  if (schema instanceof z.ZodLiteral) return schema.value
  if (schema instanceof z.ZodBoolean) return true
  // A minimum of 5 gives 5; a minimum of 0, or none, gives 1.
  if (schema instanceof z.ZodNumber) return Math.max(1, schema.minValue ?? 1)
  if (schema instanceof z.ZodString || schema instanceof z.ZodStringFormat)
    return textsOfFormat[schema.format ?? ''] ?? 'ü \u2028 "text"'
  if (schema instanceof z.ZodRecord) return { free: { form: [1, null] } }
  if (schema instanceof z.ZodCustom || schema instanceof z.ZodUnknown) return ['as it is']
  throw new Error(`There is no example for a schema of type ${schema._zod.def.type}.`)
}
