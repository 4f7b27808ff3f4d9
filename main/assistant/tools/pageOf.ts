import { cutText } from '../../../shared/text/cutText'

/** The most that one call returns of a long text. */
export const TOOL_BODY_MAX_CHARS = 8_000

/** As much of a long text as one call returns, from `offset` on. `nextOffset` says where to go on reading. */
export function pageOf(
  text: string,
  offset: number,
): { part: string; totalLength: number; truncated?: true; nextOffset?: number } {
  const part = cutText(text.slice(offset), TOOL_BODY_MAX_CHARS)
  const nextOffset = offset + part.length
  return { part, totalLength: text.length, ...(nextOffset < text.length && { truncated: true, nextOffset }) }
}
