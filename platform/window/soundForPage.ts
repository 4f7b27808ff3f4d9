import type { ShellMessage } from './pageShell'
import { recordSystemSound } from './recordSystemSound'

/**
 * Records the sound of the machine for a page that asks for it, where the browser can't. `findAgain` is called when the
 * sound server is there again.
 */
export function soundForPage(tell: (message: ShellMessage) => void, findAgain: () => void) {
  const recordings = new Map<number, Promise<() => void>>()
  let isLost = false

  return {
    begin(id: number): void {
      const lose = () => {
        isLost = true
        recordings.delete(id)
        tell({ kind: 'sound', id, isMissing: true })
      }
      const recording = recordSystemSound(
        piece => tell({ kind: 'sound', id, samples: piece.toString('base64') }),
        lose,
      )
      recordings.set(id, recording)
      recording.then(() => {
        if (isLost) findAgain()
        isLost = false
      }, lose)
    },
    /** Ends one recording, or all of them without an id. */
    end(id?: number): void {
      for (const [recorded, recording] of recordings) {
        if (id !== undefined && recorded !== id) continue
        recordings.delete(recorded)
        recording.then(
          stop => stop(),
          () => {},
        )
      }
    },
  }
}
