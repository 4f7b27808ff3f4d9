/** Turns samples between -1 and 1 into signed 16-bit ones. */
export function floatToPcm16(samples: Float32Array): Int16Array<ArrayBuffer> {
  return Int16Array.from(samples, sample => {
    const clamped = Math.max(-1, Math.min(1, sample))
    return clamped < 0 ? clamped * 32_768 : clamped * 32_767
  })
}

export function int16ToBase64(samples: Int16Array<ArrayBuffer>): string {
  return new Uint8Array(samples.buffer).toBase64()
}
