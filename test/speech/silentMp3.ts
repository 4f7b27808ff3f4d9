/** One frame of silence: MPEG 1, layer 3, 128 kbit/s, 44.1 kHz. */
const FRAME = Buffer.alloc(417)
FRAME.set([0xff, 0xfb, 0x90, 0x00])

const FRAME_SECONDS = 1152 / 44_100

/** A clip that any player takes. */
export function silentMp3(seconds: number): Buffer {
  return Buffer.concat(Array.from({ length: Math.ceil(seconds / FRAME_SECONDS) }, () => FRAME))
}
