/** Characters that no text may hold, by the standard's own word. */
const [BEGIN, NUMBERED, END] = ['\uFDD0', '\uFDD1', '\uFDD2']

export const TRACE_MARK = new RegExp(`${BEGIN}(\\d+)${NUMBERED}|${END}`, 'g')

/** Puts marks around a text, by which it is found again in what is written of it. */
export function traceMarks(number: number, text: string): string {
  return BEGIN + number + NUMBERED + text + END
}

export function withoutTraceMarks(text: string): string {
  return text.replace(TRACE_MARK, '')
}
