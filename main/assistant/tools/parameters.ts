import { parseBody } from '../../gateway/gatewayReply'

/**
 * One argument of a tool: what the model is told of it, and how it is read. Models keep to schemas loosely, so no
 * reading fails: what can't be used counts as absent, and numbers are held within their bounds.
 */
export interface Parameter<Value = unknown> {
  schema: { type: string; [keyword: string]: unknown }
  required?: true
  read(value: unknown): Value
}

const described = (description?: string) => (description ? { description } : {})

/** A text that the model has to give. It is empty when the model left it out. */
export function requiredText(description?: string): Parameter<string> {
  return {
    schema: { type: 'string', ...described(description) },
    required: true,
    read: value => (typeof value === 'string' || typeof value === 'number' ? String(value) : ''),
  }
}

export function text(description?: string): Parameter<string | undefined> {
  return { schema: { type: 'string', ...described(description) }, read: readText }
}

function readText(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined
}

export function oneOf<const Value extends string>(...values: Value[]): Parameter<Value | undefined> {
  return {
    schema: { type: 'string', enum: values },
    read: value => values.find(known => plain(known) === plain(String(value))),
  }
}

/** Makes "In Progress" the same as "in_progress", since models write either. */
const plain = (text: string) => text.toLowerCase().replace(/[\s_-]/g, '')

export function flag(description?: string): Parameter<boolean> {
  const read = (value: unknown) => value === true || value === 'true'
  return { schema: { type: 'boolean', ...described(description) }, read }
}

/** How many to list, from 1 to `most`. SQLite would take -1 for no limit at all. */
export function limit(most: number, usual: number): Parameter<number> {
  return {
    schema: { type: 'number', minimum: 1, maximum: most },
    read: value => Math.min(Math.max(readNumber(value) ?? usual, 1), most),
  }
}

/** Where to go on reading in a long text. */
export function offset(description: string): Parameter<number> {
  return {
    schema: { type: 'number', minimum: 0, ...described(description) },
    read: value => Math.max(readNumber(value) ?? 0, 0),
  }
}

function readNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? Math.trunc(number) : undefined
}

/** The texts of a list; with `values`, only those among them. */
export function texts(): Parameter<string[]>
export function texts<const Value extends string>(
  values: readonly Value[],
  description: string,
): Parameter<Value[]>
export function texts(values?: readonly string[], description?: string): Parameter<string[]> {
  return {
    schema: {
      type: 'array',
      items: { type: 'string', ...(values && { enum: values }) },
      ...described(description),
    },
    read: value => readTexts(value).filter(item => values?.includes(item) ?? true),
  }
}

/** Some models write a list as a text: as JSON, or with commas. */
function readTexts(value: unknown): string[] {
  const written = typeof value === 'string' ? parseBody(value) : value
  const list = Array.isArray(written) ? written : typeof value === 'string' ? value.split(',') : []
  return list.flatMap(item => (typeof item === 'string' && item.trim()) || [])
}
