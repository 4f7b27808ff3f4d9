const HEADER_BYTES = 44
const SAMPLE_BYTES = 2

/** 16-bit samples of one channel as a file that every service can read. */
export function pcmChunksToWav(chunks: readonly Uint8Array[], sampleRate = 16_000): Uint8Array<ArrayBuffer> {
  const length = chunks.reduce((sum, chunk) => sum + chunk.length, 0)
  const file = new Uint8Array(HEADER_BYTES + length)
  const header = new DataView(file.buffer)
  const write = (text: string, at: number) => file.set(new TextEncoder().encode(text), at)
  write('RIFF', 0)
  // Here stands the length of all that follows.
  header.setUint32(4, HEADER_BYTES - 8 + length, true)
  write('WAVEfmt ', 8)
  // The description of the sound takes the next 16 bytes.
  header.setUint32(16, 16, true)
  // The samples are uncompressed, and there is one channel.
  header.setUint16(20, 1, true)
  header.setUint16(22, 1, true)
  // These are the samples and bytes in a second, and the bytes and bits in a sample.
  header.setUint32(24, sampleRate, true)
  header.setUint32(28, sampleRate * SAMPLE_BYTES, true)
  header.setUint16(32, SAMPLE_BYTES, true)
  header.setUint16(34, SAMPLE_BYTES * 8, true)
  write('data', 36)
  header.setUint32(40, length, true)
  let end = HEADER_BYTES
  for (const chunk of chunks) {
    file.set(chunk, end)
    end += chunk.length
  }
  return file
}
