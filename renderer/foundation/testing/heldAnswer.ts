/** An answer that comes when the test says so. */
export function heldAnswer<Reply>() {
  let give!: (reply: Reply) => void
  let fail!: (error: Error) => void
  const answer = new Promise<Reply>((resolve, reject) => {
    give = resolve
    fail = reject
  })
  return { answer, give, fail }
}

/** Lets everything go on that waits for answers already given. */
export function settled(): Promise<void> {
  return new Promise(resolve => setTimeout(resolve))
}
