/*
 * Runs pageSound in Node with a fake audio context, whose clock moves only when the test moves it,
 * and checks the start times that the pieces get.
 */
import { expect, test, vi } from 'vitest'
import { pageSound } from './pageSound'

/**
 * 320 samples at 16,000 a second.
 */
const PIECE_SECONDS = 0.02

const played: number[] = []
let now = 0

class TimedContext {
  get currentTime() {
    return now
  }
  createMediaStreamDestination = () => ({ stream: { getAudioTracks: () => [{ readyState: 'live' }] } })
  createBuffer = () => ({ duration: PIECE_SECONDS, copyToChannel() {} })
  createBufferSource = () => ({ connect() {}, start: (time: number) => played.push(time) })
}

test('sound that was held up is heard whole, and in time again after a pause', () => {
  const mediaDevices = { getDisplayMedia: async () => {} }
  vi.stubGlobal('navigator', { mediaDevices })
  vi.stubGlobal('AudioContext', TimedContext)
  const post = vi.fn()
  const hear = pageSound(post)
  void mediaDevices.getDisplayMedia()
  const { id } = post.mock.calls[0]![0]
  const piece = (level: number) => {
    const samples = Buffer.from(new Int16Array(320).fill(level).buffer).toString('base64')
    hear({ kind: 'sound', id, samples })
  }

  // Two seconds of speech arrive at once, and then a pause of as long.
  for (let index = 0; index < 100; index += 1) piece(3000)
  expect(played).toHaveLength(100)
  // The first piece starts at 0.1, and the hundredth 99 pieces later: 0.1 + 99 × 0.02 = 2.08.
  expect(played.at(-1)).toBeCloseTo(2.08)
  for (let index = 0; index < 100; index += 1) {
    now += PIECE_SECONDS
    // 10 / 32,768 is about 0.0003, below the limit of 0.003, so these pieces are left out while
    // the sound is late.
    piece(10)
  }
  piece(3000)
  expect(played.at(-1)! - now).toBeLessThan(0.25)
})
