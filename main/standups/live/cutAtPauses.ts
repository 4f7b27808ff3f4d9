/** How many frames before a piece's end are searched for a pause. The page sends about so many in half a minute. */
const SEARCHED_FRAMES = 120
/** Only one of 16 samples is read, which is enough to tell how loud a frame is. */
const BYTES_BETWEEN_SAMPLES = 32

/** Cuts a recording into pieces of at most so many bytes, each near its end where it is quietest: between words. */
export function cutAtPauses(frames: readonly Buffer[], mostBytes: number): Buffer[][] {
  const pieces: Buffer[][] = []
  for (let start = 0; start < frames.length; start += pieces.at(-1)!.length) {
    let end = start
    for (let bytes = 0; end < frames.length; end += 1) {
      bytes += frames[end]!.length
      if (bytes > mostBytes && end > start) break
    }
    if (end < frames.length) end = afterQuietest(frames, Math.max(start, end - SEARCHED_FRAMES), end)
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
  for (let at = 0; at + 1 < frame.length; at += BYTES_BETWEEN_SAMPLES) sum += Math.abs(frame.readInt16LE(at))
  return sum / frame.length
}
