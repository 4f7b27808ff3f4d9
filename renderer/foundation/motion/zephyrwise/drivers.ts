type Frame = (now: number) => void

/** Where frames come from: each scheduled call is made once, with its frame's timestamp in milliseconds. */
export interface Driver {
  schedule(callback: Frame): number
  cancel(handle: number): void
}

/** Frames of the display's repaint. */
export function rafDriver(): Driver {
  return {
    schedule: callback => requestAnimationFrame(callback),
    cancel: handle => cancelAnimationFrame(handle),
  }
}

/** Frames on a fixed grid of time, for a host that repaints nothing. */
export function timerDriver(fps = 60): Driver {
  const period = 1000 / fps
  let due: number | undefined
  return {
    schedule(callback) {
      const now = performance.now()
      due = due === undefined || due <= now - period ? now + period : due + period
      const timer = setTimeout(() => callback(performance.now()), Math.max(0, due - now))
      // Node's timers are objects that would keep its process alive.
      const { unref } = timer as { unref?: () => void }
      unref?.call(timer)
      return timer
    },
    cancel(handle) {
      clearTimeout(handle)
      due = undefined
    },
  }
}

export interface ManualDriver extends Driver {
  /** Advances the clock and plays the pending frame; answers whether another one is wanted. */
  step(ms: number): boolean
  readonly now: number
  readonly hasPending: boolean
}

/** Frames of a clock that the caller moves by hand. */
export function manualDriver(start = 0): ManualDriver {
  let now = start
  let pending: Frame | undefined
  return {
    schedule(callback) {
      pending = callback
      return 1
    },
    cancel() {
      pending = undefined
    },
    step(ms) {
      now += ms
      const callback = pending
      pending = undefined
      callback?.(now)
      return pending !== undefined
    },
    get now() {
      return now
    },
    get hasPending() {
      return pending !== undefined
    },
  }
}
