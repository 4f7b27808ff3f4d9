import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'

const FIRST_PARTS = 4

interface LongListProps<Item> {
  items: readonly Item[]
  /** How many come and go together. The first ones are there from the start. */
  partLength: number
  /** About how high one is, in pixels with the gap after it. Parts that were shown keep their own height. */
  itemHeight: number
  className?: string
  children: (item: Item) => ReactNode
}

/**
 * A list of any length inside something that scrolls. Only what is in sight or about to be is in the page:
 * thousands of elements would take it longer to make than anybody waits.
 */
export function LongList<Item>({ items, partLength, itemHeight, className, children }: LongListProps<Item>) {
  const parts = useMemo(
    () =>
      Array.from({ length: Math.ceil(items.length / partLength) }, (_, index) =>
        items.slice(index * partLength, (index + 1) * partLength),
      ),
    [items, partLength],
  )
  const [reached, setReached] = useState(FIRST_PARTS)
  return (
    <>
      {parts.slice(0, reached).map((part, index) => (
        <ListPart
          // biome-ignore lint/suspicious/noArrayIndexKey: a part is a place in the list, whatever stands there
          key={index}
          items={part}
          first={index === 0}
          itemHeight={itemHeight}
          className={className}
        >
          {children}
        </ListPart>
      ))}
      {reached < parts.length && (
        <ListRest
          key={reached}
          height={(items.length - reached * partLength) * itemHeight}
          onNear={() => setReached(reached * 4)}
        />
      )}
    </>
  )
}

/** Stands for the parts that nobody has come near yet: hundreds of them would take their time, too. */
function ListRest({ height, onNear }: { height: number; onNear: () => void }) {
  const rest = useRef<HTMLDivElement>(null)
  const reach = useRef(onNear)
  useEffect(
    () => (rest.current ? watchNearness(rest.current, near => near && reach.current()) : undefined),
    [],
  )
  return <div ref={rest} style={{ height }} />
}

interface ListPartProps<Item> extends Omit<LongListProps<Item>, 'partLength'> {
  first: boolean
}

function ListPart<Item>({ items, itemHeight, first, className, children }: ListPartProps<Item>) {
  const part = useRef<HTMLDivElement>(null)
  const dragging = useRef(false)
  const [shown, setShown] = useState(first)
  const [height, setHeight] = useState<number>()

  useEffect(() => {
    const element = part.current
    if (!element) return
    return watchNearness(element, near => {
      // Without its element a drag would never end, and the keyboard would lose its place.
      if (!near && (dragging.current || element.contains(document.activeElement))) return
      if (!near) setHeight(element.offsetHeight)
      setShown(near)
    })
  }, [])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only listens to the drags of what it holds
    <div
      ref={part}
      className={className}
      style={shown ? undefined : { height: height ?? items.length * itemHeight }}
      onDragStart={() => {
        dragging.current = true
      }}
      onDragEnd={() => {
        dragging.current = false
      }}
    >
      {shown && items.map(children)}
    </div>
  )
}

const listeners = new WeakMap<Element, (near: boolean) => void>()
let observer: IntersectionObserver | undefined

function watchNearness(element: Element, listener: (near: boolean) => void): () => void {
  observer ??= new IntersectionObserver(
    entries => {
      for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting)
    },
    { rootMargin: '800px', scrollMargin: '800px' },
  )
  listeners.set(element, listener)
  observer.observe(element)
  return () => observer?.unobserve(element)
}
