/** The computer's sound or the microphone: whatever there is of it, from its first opening until it is closed. */
export class SoundSource {
  /** Silent while nothing is heard. */
  readonly output: GainNode
  private readonly request: () => Promise<MediaStreamTrack | undefined>
  private readonly onChange: () => void
  private track: MediaStreamTrack | undefined
  private opening: Promise<void> | undefined
  private isWanted = false
  private hasAnswered = false

  /** `onChange` is called when there is something to hear, and when there no longer is. */
  constructor(
    context: AudioContext,
    request: () => Promise<MediaStreamTrack | undefined>,
    onChange: () => void,
  ) {
    this.output = new GainNode(context)
    this.request = request
    this.onChange = onChange
  }

  get isLive(): boolean {
    return this.track?.readyState === 'live'
  }

  /** While it is first asked for, nobody knows. */
  get isMissing(): boolean {
    return this.hasAnswered && !this.isLive
  }

  /** Asks for it unless it is there. Never fails. */
  open(): Promise<void> {
    this.isWanted = true
    return this.reopen()
  }

  /** The same, unless nobody wants to hear it. */
  reopen(): Promise<void> {
    if (this.isLive || !this.isWanted) return Promise.resolve()
    this.opening ??= this.requestTrack().finally(() => {
      this.opening = undefined
    })
    return this.opening
  }

  close(): void {
    this.isWanted = false
    this.track?.stop()
  }

  private async requestTrack(): Promise<void> {
    const track = await this.request().catch(() => undefined)
    this.hasAnswered = true
    if (track?.readyState !== 'live') return
    if (!this.isWanted) return track.stop()
    this.track = track
    const { context } = this.output
    const node = new MediaStreamAudioSourceNode(context as AudioContext, {
      mediaStream: new MediaStream([track]),
    })
    node.connect(this.output)
    track.addEventListener('ended', () => {
      node.disconnect()
      this.onChange()
    })
    this.onChange()
  }
}
