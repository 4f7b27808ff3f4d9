import { type RefObject, useLayoutEffect, useRef } from 'react'

/** How far the newest words may lie below the edge and still count as in sight: half a line, in pixels. */
const TOLERANCE = 12

/**
 * Keeps the newest words in sight while the transcript grows. Once somebody has scrolled away to read, it stays where
 * it is until they scroll back or somebody else speaks.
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
    // The drawer grows while it opens, and the newest words have to stay in sight.
    const resized = new ResizeObserver(() => follow.current())
    resized.observe(body)
    body.addEventListener('scroll', onScroll, { passive: true })
    return () => {
      resized.disconnect()
      body.removeEventListener('scroll', onScroll)
    }
  }, [bodyRef, speakerKey])
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs again whenever more was said
  useLayoutEffect(() => follow.current(), [speakerKey, spoken])
}
