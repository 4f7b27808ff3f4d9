/** A tool's name in words. */
export function normalizeToolName(name: string): string {
  return name.replaceAll('_', ' ')
}
