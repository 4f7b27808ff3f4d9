/** Samples up to this value, -65 dB, are silence. Even a headset that is turned down to a fifth records at -54 dB. */
const LOUDEST_SILENCE = 18

const WAV_HEADER_BYTES = 44

/** Whether frames of 16-bit samples are silent. Models aren't sent silent recordings: they invent words for them. */
export function isSilent(frames: readonly Buffer[]): boolean {
  return frames.every(frame => {
    for (let at = 0; at + 1 < frame.length; at += 2)
      if (Math.abs(frame.readInt16LE(at)) > LOUDEST_SILENCE) return false
    return true
  })
}

/** Whether a recording is a silent WAV file, the format in which the page sends its recordings. */
export function isSilentWav(file: Buffer): boolean {
  return file.toString('latin1', 0, 4) === 'RIFF' && isSilent([file.subarray(WAV_HEADER_BYTES)])
}
