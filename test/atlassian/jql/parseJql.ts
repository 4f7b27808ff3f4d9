/*
 * Parses JQL into a tree of conditions and a list of sort fields. The text is first cut into
 * tokens, then read from left to right by functions that call each other: readAny for "or",
 * readAll for "and", readTerm for a single condition or a bracket. They share one Reader, whose
 * position moves on as tokens are used. Whether a field exists is not checked here, only the
 * grammar.
 */
import { jiraRefusal } from '../refusal'

export type JqlValue = { text: string } | { call: string; args: string[] }

/**
 * The field is in lower case, and `values` has at least one entry. "is" and "is not" arrive as "="
 * and "!=".
 */
export interface JqlTerm {
  field: string
  operator: string
  values: JqlValue[]
}

/**
 * The variants are told apart by their keys, so a term must never gain one named `all`, `any` or
 * `not`.
 */
export type JqlClause = { all: JqlClause[] } | { any: JqlClause[] } | { not: JqlClause } | JqlTerm

export interface Jql {
  /**
   * Missing when the query is empty or starts with "order by".
   */
  where?: JqlClause
  orderBy: { field: string; descending: boolean }[]
}

interface Token {
  text: string
  /**
   * Keeps a quoted "and" or "(" from being read as grammar.
   */
  quoted: boolean
}

/**
 * Marks of two characters come before single ones, or ">=" would be read as ">" and "=". The
 * sticky flag makes each match start exactly where the last one ended, so no character is skipped.
 */
const TOKEN = /\s*(?:"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'|(>=|<=|!=|!~|[=<>~(),])|([^\s=<>~!(),"']+))/y

function readTokens(jql: string): Token[] {
  const tokens: Token[] = []
  // Trailing spaces are left out, since the pattern needs a token after them.
  const end = jql.trimEnd().length
  // The pattern is shared between calls and still holds the position where the last query ended.
  TOKEN.lastIndex = 0
  while (TOKEN.lastIndex < end) {
    // Saved for the message, because a failed match sets lastIndex back to 0.
    const at = TOKEN.lastIndex
    const found = TOKEN.exec(jql)
    if (!found)
      throw jiraRefusal(400, `Error in the JQL Query: The character at position ${at + 1} is not valid.`)
    const [, inDoubleQuotes, inSingleQuotes, mark, word = ''] = found
    // An empty quoted text is '' and not undefined, so it still counts as quoted.
    const quoted = inDoubleQuotes ?? inSingleQuotes
    tokens.push(
      quoted === undefined
        ? { text: mark ?? word, quoted: false }
        : { text: quoted.replaceAll(/\\(.)/g, '$1'), quoted: true },
    )
  }
  return tokens
}

class Reader {
  private at = 0
  constructor(private readonly tokens: Token[]) {}

  get done(): boolean {
    return this.at >= this.tokens.length
  }

  /** Takes the next words when they are these, whatever their case. */
  took(...words: string[]): boolean {
    // The position moves only when all the words fit, so a failed try costs nothing and the caller
    // can test the next form.
    const met = words.every((word, index) => {
      const token = this.tokens[this.at + index]
      return token && !token.quoted && token.text.toLowerCase() === word
    })
    if (met) this.at += words.length
    return met
  }

  take(wanted: string): Token {
    const token = this.tokens[this.at]
    if (!token)
      throw jiraRefusal(400, `Error in the JQL Query: Expecting ${wanted} before the end of the query.`)
    this.at += 1
    return token
  }

  need(mark: string): void {
    if (this.took(mark)) return
    const found = this.tokens[this.at]?.text ?? 'the end of the query'
    throw jiraRefusal(400, `Error in the JQL Query: Expecting '${mark}' but got '${found}'.`)
  }
}

function readValue(reader: Reader): JqlValue {
  const token = reader.take('a value')
  // An unquoted word with a bracket after it is a function call, such as "currentUser()".
  if (token.quoted || !reader.took('(')) return { text: token.text }
  const args: string[] = []
  // If the bracket is never closed, `take` runs out of tokens and throws, which ends the loop.
  while (!reader.took(')')) {
    args.push(reader.take('an argument').text)
    reader.took(',')
  }
  return { call: token.text.toLowerCase(), args }
}

function readList(reader: Reader): JqlValue[] {
  if (!reader.took('(')) return [readValue(reader)]
  const values: JqlValue[] = []
  do values.push(readValue(reader))
  while (reader.took(','))
  reader.need(')')
  return values
}

function readTerm(reader: Reader): JqlClause {
  // "not" covers just the next term: "not a = 1 and b = 2" negates only the first.
  if (reader.took('not')) return { not: readTerm(reader) }
  if (reader.took('(')) {
    const inner = readAny(reader)
    reader.need(')')
    return inner
  }
  const field = reader.take('a field').text.toLowerCase()
  if (reader.took('not', 'in')) return { field, operator: 'not in', values: readList(reader) }
  if (reader.took('in')) return { field, operator: 'in', values: readList(reader) }
  // Must be tried before plain "is", which would take "not" for the value.
  if (reader.took('is', 'not')) return { field, operator: '!=', values: [readValue(reader)] }
  if (reader.took('is')) return { field, operator: '=', values: [readValue(reader)] }
  const operator = reader.take('an operator').text
  if (!/^(=|!=|~|!~|<|<=|>|>=)$/.test(operator)) {
    const valid =
      "The valid operators are '=', '!=', '<', '>', '<=', '>=', '~', '!~', 'IN', 'NOT IN', 'IS' and 'IS NOT'."
    throw jiraRefusal(400, `Error in the JQL Query: Expecting operator but got '${operator}'. ${valid}`)
  }
  return { field, operator, values: [readValue(reader)] }
}

function readAll(reader: Reader): JqlClause {
  const all = [readTerm(reader)]
  while (reader.took('and')) all.push(readTerm(reader))
  // A single term is returned as it is, without a list around it.
  return all.length > 1 ? { all } : all[0]!
}

function readAny(reader: Reader): JqlClause {
  // Each part is a whole "and" chain, so "a or b and c" is read as "a or (b and c)".
  const any = [readAll(reader)]
  while (reader.took('or')) any.push(readAll(reader))
  return any.length > 1 ? { any } : any[0]!
}

export function parseJql(text: string): Jql {
  const reader = new Reader(readTokens(text))
  const jql: Jql = { orderBy: [] }
  if (!reader.done && !reader.took('order', 'by')) {
    jql.where = readAny(reader)
    if (reader.done) return jql
    // Whatever follows a complete condition has to be "order by". In "a = 1 b = 2" the second
    // field is refused here.
    reader.need('order')
    reader.need('by')
  }
  while (!reader.done) {
    const field = reader.take('a field').text.toLowerCase()
    const descending = reader.took('desc')
    // "asc" is the default and is merely passed over.
    if (!descending) reader.took('asc')
    jql.orderBy.push({ field, descending })
    if (!reader.done) reader.need(',')
  }
  return jql
}
