const HEADER_BYTES = 44

/** 16-bit samples of one channel as a file that every service can read. */
export function pcmChunksToWav(chunks: readonly Uint8Array[], sampleRate = 16_000): Buffer {
  const length = chunks.reduce((sum, chunk) => sum + chunk.length, 0)
  const header = Buffer.alloc(HEADER_BYTES)
  header.write('RIFF', 0)
  header.writeUInt32LE(HEADER_BYTES - 8 + length, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20) // Uncompressed
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(sampleRate, 24)
  header.writeUInt32LE(sampleRate * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(length, 40)
  return Buffer.concat([header, ...chunks])
}
