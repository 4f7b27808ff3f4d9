// Unicode keeps these characters for programs' own use, and no text should hold them.
const BEGIN = '\uFDD0'
const NUMBERED = '\uFDD1'
const END = '\uFDD2'

export const TRACE_MARK = new RegExp(`${BEGIN}(\\d+)${NUMBERED}|${END}`, 'g')

/** Puts marks with a number around a text, so that it is found again in the markdown that is made from it. */
export function traceMarks(number: number, text: string): string {
  return BEGIN + number + NUMBERED + text + END
}

export function withoutTraceMarks(text: string): string {
  return text.replace(TRACE_MARK, '')
}
