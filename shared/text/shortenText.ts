import { cutText } from './cutText'

/** A text of more than `length` characters ends there, with an ellipsis. */
export function shortenText(text: string, length: number): string {
  return text.length > length ? `${cutText(text, length)}…` : text
}
