/** A number with its word, which takes an "s" unless there is one. */
export function countOf(count: number, word: string): string {
  return `${count.toLocaleString()} ${word}${count === 1 ? '' : 's'}`
}
