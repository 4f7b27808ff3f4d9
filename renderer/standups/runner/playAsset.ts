/** Settles when the clip has ended, was stopped, or can't be played at all. */
export async function playAsset(dataUrl: string | undefined, stopped?: AbortSignal): Promise<void> {
  if (!dataUrl || stopped?.aborted) return
  const clip = new Audio(dataUrl)
  await new Promise<void>(resolve => {
    const finish = () => resolve()
    clip.addEventListener('ended', finish)
    clip.addEventListener('error', finish)
    stopped?.addEventListener('abort', () => {
      clip.pause()
      finish()
    })
    clip.play().catch(finish)
  })
}
