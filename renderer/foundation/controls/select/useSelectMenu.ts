import { useCallback, useMemo, useRef, useState } from 'react'

export interface SelectOption {
  /** The empty text is a value like any other. */
  value: string
  label: string
  disabled?: boolean
  /** A workspace icon. */
  iconId?: string | null
}

interface SelectMenuInputs {
  value: string | undefined
  onChange: (value: string) => void
  /** What the menu lists. */
  options: readonly SelectOption[]
  disabled: boolean
  onClose?: () => void
}

export type SelectMenu = ReturnType<typeof useSelectMenu>

/** Whether the menu is open, and which option the keys and the mouse have reached. */
export function useSelectMenu({ value, onChange, options, disabled, onClose }: SelectMenuInputs) {
  const triggerRef = useRef<HTMLButtonElement>(null)
  const [open, setOpen] = useState(false)
  /** The highlighted option's place among the enabled ones, -1 for none. */
  const [activeIndex, setActiveIndex] = useState(-1)
  const enabled = useMemo(() => options.filter(option => !option.disabled), [options])
  const activeOption = open ? enabled[activeIndex] : undefined

  const activateChosen = () =>
    setActiveIndex(
      Math.max(
        enabled.findIndex(option => option.value === value),
        Math.min(0, enabled.length - 1),
      ),
    )
  const openMenu = () => {
    if (disabled) return
    activateChosen()
    setOpen(true)
  }
  const close = useCallback(() => {
    setOpen(false)
    setActiveIndex(-1)
    onClose?.()
  }, [onClose])
  const closeToTrigger = useCallback(() => {
    close()
    triggerRef.current?.focus({ preventScroll: true })
  }, [close])
  const choose = useCallback(
    (option: SelectOption) => {
      if (option.disabled) return
      onChange(option.value)
      closeToTrigger()
    },
    [onChange, closeToTrigger],
  )
  const activate = useCallback(
    (option: SelectOption) => setActiveIndex(enabled.findIndex(({ value }) => value === option.value)),
    [enabled],
  )
  /** From either end of the list it goes on at the other. */
  const moveActive = (step: 1 | -1) =>
    setActiveIndex(index => {
      const next = index + step
      if (next >= enabled.length) return Math.min(0, enabled.length - 1)
      return next < 0 ? enabled.length - 1 : next
    })

  if (open && disabled) close()

  return {
    triggerRef,
    open,
    disabled,
    enabled,
    activeOption,
    activateChosen,
    openMenu,
    close,
    closeToTrigger,
    choose,
    activate,
    moveActive,
  }
}
