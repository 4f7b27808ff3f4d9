/** More than one line has room for, and little enough for a tooltip. */
const LENGTH = 280

/** The beginning of a markdown text in plain words, for one line. */
export function excerptOf(markdown: string): string {
  const text = markdown
    .slice(0, LENGTH * 2)
    .replace(/^\s*(?:#{1,6}|>|[-*+]|\d+\.|```.*)(?:\s|$)/gm, '')
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\*\*|__|`/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  return text.length > LENGTH ? `${text.slice(0, LENGTH).trimEnd()}…` : text
}
