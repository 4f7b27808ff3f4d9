import { join } from 'node:path'
import type { RecordStream } from 'pulseaudio.js'

/** 20 ms: 16,000 samples a second, each of 16 bits. */
const PIECE_BYTES = 640

/**
 * Records what the machine plays, on whatever output that is, in pieces of equal length. Answers how to end it, and
 * fails where no sound server runs. `lose` is called when the server goes away.
 */
export async function recordSystemSound(
  hear: (piece: Buffer) => void,
  lose: () => void,
): Promise<() => void> {
  // The package loads on Linux only.
  const { PA_SAMPLE_FORMAT, PulseAudio } = await import('pulseaudio.js')
  const folder = process.env.XDG_RUNTIME_DIR
  const server = new PulseAudio('QuartzMill', undefined, folder && join(folder, 'pulse', 'native'))
  // Without a listener, a sound server that ends would take the application with it.
  server.on('error', lose)
  await server.connect()

  let output: string | null | undefined
  let stream: RecordStream | undefined
  async function followOutput(): Promise<void> {
    const { defaultSink } = await server.getServerInfo()
    if (defaultSink === output) return
    stream?.destroy()
    stream = await server.createRecordStream({
      name: `${defaultSink}.monitor`,
      sampleSpec: { format: PA_SAMPLE_FORMAT.S16LE, rate: 16_000, channels: 1 },
      fragmentSize: PIECE_BYTES,
      adjustLatency: true,
      // Without this, the sound server lets the recording go on from a microphone as soon as one is plugged in.
      noMove: true,
    })
    output = defaultSink
    stream.on('error', () => {}).on('data', inPieces(hear))
    stream.on('killed', () => {
      output = undefined
      follow()
    })
  }
  let following = Promise.resolve()
  function follow(): void {
    following = following.then(followOutput).catch(() => {})
  }
  const end = () => void server.disconnect().catch(() => {})

  try {
    await followOutput()
  } catch (error) {
    end()
    throw error
  }
  // Somebody may plug in headphones during the meeting.
  server.on('event.server.change', follow)
  return end
}

function inPieces(hear: (piece: Buffer) => void): (data: Buffer) => void {
  let waiting = Buffer.alloc(0)
  return data => {
    waiting = Buffer.concat([waiting, data])
    for (; waiting.length >= PIECE_BYTES; waiting = waiting.subarray(PIECE_BYTES))
      hear(waiting.subarray(0, PIECE_BYTES))
  }
}
