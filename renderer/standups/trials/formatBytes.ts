/**
 * Writes a byte count in steps of 1024, with GB as the largest unit.
 */
const UNITS = ['KB', 'MB', 'GB']

export function formatBytes(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  let [size, unit] = [bytes / 1024, 0]
  for (; size >= 1024 && unit < UNITS.length - 1; unit += 1) size /= 1024
  return `${size.toFixed(1)} ${UNITS[unit]}`
}
