export type EmbeddedEntityType = 'ticket' | 'doc'

/**
 * How far two vectors point apart, from 0 (same direction) to 2. Those of unequal length are compared as far as both
 * go.
 */
export function cosineDistance(a: Float32Array, b: Float32Array): number {
  let product = 0
  let squaresOfA = 0
  let squaresOfB = 0
  for (let i = Math.min(a.length, b.length) - 1; i >= 0; i--) {
    const x = a[i]!
    const y = b[i]!
    product += x * y
    squaresOfA += x * x
    squaresOfB += y * y
  }
  const lengths = Math.sqrt(squaresOfA) * Math.sqrt(squaresOfB)
  return lengths === 0 ? 1 : 1 - product / lengths
}

/** The bytes of a vector as they are stored, in little-endian order. They share the vector's memory. */
export function vectorToBuffer(vector: Float32Array): Buffer {
  return Buffer.from(vector.buffer, vector.byteOffset, vector.byteLength)
}

export function bufferToVector(bytes: Buffer): Float32Array {
  // A small buffer may lie where no number can start.
  const { buffer, byteOffset } = bytes.byteOffset % 4 ? Uint8Array.from(bytes) : bytes
  return new Float32Array(buffer, byteOffset, bytes.length / 4)
}
