/** About half a minute of frames as the page sends them. */
const SEARCHED = 120
const EVERY_BYTES = 32

/** A recording in pieces of at most so many bytes. Near its end, each is cut where it is quietest: between words. */
export function cutAtPauses(frames: readonly Buffer[], mostBytes: number): Buffer[][] {
  const pieces: Buffer[][] = []
  for (let start = 0; start < frames.length; start += pieces.at(-1)!.length) {
    let end = start
    for (let bytes = 0; end < frames.length; end += 1) {
      bytes += frames[end]!.length
      if (bytes > mostBytes && end > start) break
    }
    if (end < frames.length) end = afterQuietest(frames, Math.max(start, end - SEARCHED), end)
    pieces.push(frames.slice(start, end))
  }
  return pieces
}

function afterQuietest(frames: readonly Buffer[], from: number, to: number): number {
  const levels = frames.slice(from, to).map(loudness)
  return from + levels.lastIndexOf(Math.min(...levels)) + 1
}

function loudness(frame: Buffer): number {
  let sum = 0
  for (let at = 0; at + 1 < frame.length; at += EVERY_BYTES) sum += Math.abs(frame.readInt16LE(at))
  return sum / frame.length
}
