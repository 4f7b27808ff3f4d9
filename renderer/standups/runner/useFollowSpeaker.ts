import { type RefObject, useLayoutEffect, useRef } from 'react'

/** In pixels; half a line of text. */
const TOLERANCE = 12

/**
 * Keeps what was said last in sight while the transcript grows. Whoever scrolls away to read is left in peace, until
 * they come back or somebody else speaks.
 */
export function useFollowSpeaker(
  bodyRef: RefObject<HTMLElement | null>,
  speakerKey: string | undefined,
  spoken: string,
): void {
  const follow = useRef(() => {})
  useLayoutEffect(() => {
    const body = bodyRef.current
    if (!body || !speakerKey) return
    const isBelow = () => {
      const speaker = body.querySelector('[data-current]')?.getBoundingClientRect()
      return speaker !== undefined && speaker.bottom > body.getBoundingClientRect().bottom + TOLERANCE
    }
    let isFollowing = true
    follow.current = () => {
      if (isFollowing) body.querySelector('[data-current]')?.scrollIntoView({ block: 'end' })
    }
    const onScroll = () => {
      isFollowing = !isBelow()
    }
    // The drawer opens by and by.
    const resized = new ResizeObserver(() => follow.current())
    resized.observe(body)
    body.addEventListener('scroll', onScroll, { passive: true })
    return () => {
      resized.disconnect()
      body.removeEventListener('scroll', onScroll)
    }
  }, [bodyRef, speakerKey])
  // biome-ignore lint/correctness/useExhaustiveDependencies: more was said
  useLayoutEffect(() => follow.current(), [speakerKey, spoken])
}
