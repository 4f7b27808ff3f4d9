/** A number with its word, such as "1 ticket" or "1,204 tickets". */
export function countOf(count: number, word: string): string {
  return `${count.toLocaleString()} ${word}${count === 1 ? '' : 's'}`
}
