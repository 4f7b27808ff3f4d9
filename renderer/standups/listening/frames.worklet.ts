/** The part of the audio thread's globals that is used here. */
declare function registerProcessor(name: string, processor: unknown): void
declare const AudioWorkletProcessor: new () => { port: MessagePort }

const FRAME_LENGTH = 4096

/** Posts its input to the page in frames of equal length. None is lost, however busy the page is. */
class FrameProcessor extends AudioWorkletProcessor {
  private frame = new Float32Array(FRAME_LENGTH)
  private length = 0
  private isOver = false

  constructor() {
    super()
    this.port.onmessage = () => {
      this.isOver = true
    }
  }

  process([input = []]: Float32Array[][]): boolean {
    // While no source is connected, the input has no channel at all, and silence stands in for it.
    const samples = input[0] ?? new Float32Array(128)
    this.frame.set(samples, this.length)
    this.length += samples.length
    if (this.length === FRAME_LENGTH) {
      this.port.postMessage(this.frame, [this.frame.buffer])
      this.frame = new Float32Array(FRAME_LENGTH)
      this.length = 0
    }
    return !this.isOver
  }
}

registerProcessor('frames', FrameProcessor)
