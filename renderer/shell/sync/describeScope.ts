/** Which of how many projects a sync is at, and its name, as far as they are known. */
export function describeScope(
  index: number | undefined,
  total: number | undefined,
  name: string | undefined,
): string | undefined {
  if (index === undefined || !total) return name
  return `Project ${index} of ${total}${name ? ` (${name})` : ''}`
}
