/** In characters: more than the one line on a card has room for. */
const LENGTH = 280

/** Matches lines that can't be told in running text: headings, tables and code. */
const NO_PROSE = /^\s*(?:#{1,6}\s|\||```)/

/** The beginning of a markdown text in plain words, for one line. It ends where prose does. */
export function excerptOf(markdown: string): string {
  const lines = markdown.slice(0, LENGTH * 2).split('\n')
  const first = lines.findIndex(line => line.trim() && !NO_PROSE.test(line))
  const end = lines.findIndex((line, index) => index > first && NO_PROSE.test(line))
  const text = lines
    .slice(0, first < 0 || end < 0 ? undefined : end)
    .join('\n')
    .replace(/^\s*(?:#{1,6}|>|[-*+]|\d+\.|```.*)(?:\s|$)(?:\[[ xX]\]\s)?/gm, '')
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\*\*|`/g, '')
    .replace(/(?<!\w)\*(?=\S)([^*\n]+)(?<=\S)\*(?!\w)/g, '$1')
    .replace(/\s+/g, ' ')
    .trim()
  return text.length > LENGTH ? `${text.slice(0, LENGTH).trimEnd()}…` : text
}
