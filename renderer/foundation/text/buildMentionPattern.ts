/** Finds "@" and one of the names, the longest that fits. Nothing when there is no name. */
export function buildMentionPattern(names: readonly string[]): RegExp | undefined {
  const known = new Set(names.map(name => name.trim()).filter(Boolean))
  if (known.size === 0) return undefined
  const longestFirst = [...known].sort((a, b) => b.length - a.length)
  return new RegExp(`@(?:${longestFirst.map(escapePattern).join('|')})`, 'g')
}

function escapePattern(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
}
