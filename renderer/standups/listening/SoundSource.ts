/** A track that is recorded: the computer's sound or the microphone. It may end, and be opened again. */
export class SoundSource {
  /** Plays the track. Silent while there is none. */
  readonly output: GainNode
  private readonly request: () => Promise<MediaStreamTrack | undefined>
  private readonly onChange: () => void
  private track: MediaStreamTrack | undefined
  private opening: Promise<void> | undefined
  private isWanted = false
  private hasAnswered = false

  /** `request` asks for the track. `onChange` is called whenever a track begins or ends. */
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

  /** Whether there is no track although it was asked for. False while the first request runs. */
  get isMissing(): boolean {
    return this.hasAnswered && !this.isLive
  }

  /** Asks for the track unless there is one. Never fails. */
  open(): Promise<void> {
    this.isWanted = true
    return this.reopen()
  }

  /** Asks for the track again after it has ended, unless the source was closed or never opened. */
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
