/** Nobody types more. A log file that was pasted would keep SQLite busy for minutes, and everybody else waiting. */
const LONGEST_QUERY = 1000

/** Every word has to occur, as it stands: nothing that the user types is read as search syntax. */
export function matchEveryWord(query: string): string | undefined {
  const words = readable(query).split(/\s+/).filter(Boolean)
  return words.length ? words.map(word => `"${word.replaceAll('"', '""')}"`).join(' ') : undefined
}

/** A pattern for LIKE that finds the text anywhere. An underscore in it still stands for any character. */
export function containsPattern(text: string): string {
  return `%${readable(text).trim().replaceAll('%', '')}%`
}

/** SQLite would take the character for the end of the text. */
function readable(text: string): string {
  return text.slice(0, LONGEST_QUERY).replaceAll('\0', '')
}
