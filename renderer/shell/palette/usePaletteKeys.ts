import { useEffect, useEffectEvent } from 'react'

interface PaletteKeys {
  onMove: (step: 1 | -1) => void
  onChoose: () => void
  onClose: () => void
}

/**
 * The keys belong to the palette wherever the focus is. They are caught on their way down and used up, so
 * that an Escape never reaches the drawer or dialog beneath.
 */
export function usePaletteKeys({ onMove, onChoose, onClose }: PaletteKeys): void {
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    // While a character is being composed, the keys choose among its forms.
    if (event.isComposing) return
    switch (event.key) {
      case 'Escape':
        onClose()
        break
      case 'ArrowDown':
        onMove(1)
        break
      case 'ArrowUp':
        onMove(-1)
        break
      case 'Enter':
        // The key that opened the palette may still be down.
        if (!event.repeat) onChoose()
        break
      default:
        return
    }
    event.preventDefault()
    event.stopPropagation()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKey(event)
    window.addEventListener('keydown', listener, true)
    return () => window.removeEventListener('keydown', listener, true)
  }, [])
}
