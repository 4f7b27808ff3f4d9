import { type CSSProperties, type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { joinClassNames } from '../joinClassNames'
import { isFocusLost } from '../layers/isFocusLost'
import { useEscape } from '../layers/useEscape'
import { useFocusWhileOpen } from '../layers/useFocusWhileOpen'
import { getAnimator } from '../motion/getAnimator'
import { ResizeHandle } from './ResizeHandle'

interface DrawerProps {
  open: boolean
  onClose: () => void
  name: string
  closeLabel: string
  resizeLabel: string
  width: number
  minWidth: number
  maxWidth: number
  onWidthChange: (width: number) => void
  /** The positioned element whose right side the drawer covers. */
  anchorRef?: RefObject<HTMLElement | null>
  children: ReactNode
}

/** A record beside its list. It stays in the page until it has slid out. */
export function Drawer({
  open,
  onClose,
  name,
  closeLabel,
  resizeLabel,
  anchorRef,
  children,
  ...size
}: DrawerProps) {
  const [rendered, setRendered] = useState(open)
  const [inPlace, setInPlace] = useState(false)
  const panel = useRef<HTMLElement>(null)
  const backdrop = useRef<HTMLButtonElement>(null)
  if (open && !rendered) setRendered(true)

  useFocusWhileOpen(panel, open && rendered)
  useEscape(onClose, open)

  // The button that led on to this record may have gone with the one before it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each record has its name
  useLayoutEffect(() => {
    if (isFocusLost()) panel.current?.focus({ preventScroll: true })
  }, [name])

  useLayoutEffect(() => {
    if (!rendered || !panel.current || !backdrop.current) return
    const animator = getAnimator()
    const width = panel.current.offsetWidth
    let turned = false
    if (open) {
      animator.set(panel.current, { x: width })
      animator.set(backdrop.current, { opacity: 0 })
      animator.animate(backdrop.current, { opacity: 1 }, { duration: 300 })
      animator.animate(panel.current, { x: 0 }, { duration: 300 }).finished.then(() => {
        if (!turned) setInPlace(true)
      })
    } else {
      setInPlace(false)
      animator.animate(backdrop.current, { opacity: 0 }, { duration: 240 })
      animator.animate(panel.current, { x: width }, { duration: 240 }).finished.then(() => {
        if (!turned) setRendered(false)
      })
    }
    return () => {
      turned = true
    }
  }, [open, rendered])

  if (!rendered) return null
  return (
    <>
      <button
        ref={backdrop}
        type="button"
        className={joinClassNames('qm-drawer-backdrop', inPlace && 'qm-drawer-backdrop--blurred')}
        style={{ '--drawer-width': `${size.width}px` } as CSSProperties}
        aria-label={closeLabel}
        tabIndex={-1}
        // On its way out it takes neither clicks nor the keyboard.
        inert={!open}
        // A press would take the keyboard here, and the backdrop is about to go.
        onMouseDown={event => event.preventDefault()}
        onClick={onClose}
      />
      <aside
        ref={panel}
        className="qm-drawer"
        aria-label={name}
        tabIndex={-1}
        inert={!open}
        style={{ width: size.width }}
      >
        <ResizeHandle
          label={resizeLabel}
          width={size.width}
          minWidth={size.minWidth}
          maxWidth={size.maxWidth}
          onResize={size.onWidthChange}
          getAnchorRight={() => anchorRef?.current?.getBoundingClientRect().right ?? window.innerWidth}
        />
        {children}
      </aside>
    </>
  )
}
