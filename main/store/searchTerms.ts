/** Every word has to occur, as it stands: nothing that the user types is read as search syntax. */
export function matchEveryWord(query: string): string | undefined {
  const words = query.split(/\s+/).filter(Boolean)
  return words.length ? words.map(word => `"${word.replaceAll('"', '""')}"`).join(' ') : undefined
}

/** For LIKE. An underscore still stands for any character. */
export function containsPattern(text: string): string {
  return `%${text.trim().replaceAll('%', '')}%`
}
