const waiting: (() => void)[] = []

/**
 * To be awaited before a long write, such as a page of a hundred tickets. Several of them that are ready at once
 * would block the process together; so each waits for a round of the event loop of its own.
 */
export function nextTurn(): Promise<void> {
  return new Promise(resolve => {
    waiting.push(resolve)
    if (waiting.length === 1) setImmediate(serve)
  })
}

function serve(): void {
  waiting.shift()?.()
  if (waiting.length) setImmediate(serve)
}
