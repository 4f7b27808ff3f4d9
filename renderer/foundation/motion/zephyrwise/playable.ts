export interface Outcome {
  finished: boolean
  cancelled: boolean
}

/** An animation in flight: `finished` settles once and never fails, `cancel` is ignored after the end. */
export interface Playable<R extends Outcome = Outcome> {
  readonly finished: Promise<R>
  cancel(): unknown
}

/** A completion signal and the operation that settles it; only the first settling counts. */
export function controllable<R extends Outcome>(): { finished: Promise<R>; settle: (result: R) => void } {
  let settle!: (result: R) => void
  const finished = new Promise<R>(resolve => {
    settle = resolve
  })
  return { finished, settle }
}

/** Several playables as one, which ends with the last of them. */
export function together(playables: readonly Playable[]): Playable {
  return {
    finished: Promise.all(playables.map(playable => playable.finished)).then(results => ({
      finished: results.every(result => result.finished),
      cancelled: results.some(result => result.cancelled),
    })),
    cancel() {
      for (const playable of playables) playable.cancel()
    },
  }
}
