/** -65 dB. A voice in a headset that is turned down to a fifth is still recorded at -54 dB. */
const LOUDEST_SILENCE = 18

const WAV_HEADER_BYTES = 44

/** Whether pieces of 16-bit samples hold nothing at all, of which models make up something to say. */
export function isSilent(frames: readonly Buffer[]): boolean {
  return frames.every(frame => {
    for (let at = 0; at + 1 < frame.length; at += 2)
      if (Math.abs(frame.readInt16LE(at)) > LOUDEST_SILENCE) return false
    return true
  })
}

/** The same of a recording as the page sends it. */
export function isSilentWav(file: Buffer): boolean {
  return file.toString('latin1', 0, 4) === 'RIFF' && isSilent([file.subarray(WAV_HEADER_BYTES)])
}
