/** Every word has to occur, as it stands: nothing that the user types is read as search syntax. */
export function matchEveryWord(query: string): string | undefined {
  const words = withoutNul(query).split(/\s+/).filter(Boolean)
  return words.length ? words.map(word => `"${word.replaceAll('"', '""')}"`).join(' ') : undefined
}

/** For LIKE. An underscore still stands for any character. */
export function containsPattern(text: string): string {
  return `%${withoutNul(text).trim().replaceAll('%', '')}%`
}

/** SQLite would take the character for the end of the text. */
function withoutNul(text: string): string {
  return text.replaceAll('\0', '')
}
