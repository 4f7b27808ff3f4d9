import { useEffect, useEffectEvent } from 'react'

const openLayers: (() => void)[] = []

function closeTopLayer(event: KeyboardEvent): void {
  const close = openLayers.at(-1)
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing || !close) return
  event.preventDefault()
  close()
}

/**
 * Calls back on Escape, wherever it is pressed, while no layer that opened later is there. A control that
 * uses Escape up prevents its default. A layer that Escape must not close passes a function that does
 * nothing, and so still keeps the key from the layers beneath it.
 */
export function useEscape(onEscape: () => void, active = true): void {
  const close = useEffectEvent(onEscape)
  useEffect(() => {
    if (!active) return
    const layer = () => close()
    if (openLayers.push(layer) === 1) document.addEventListener('keydown', closeTopLayer)
    return () => {
      openLayers.splice(openLayers.indexOf(layer), 1)
      if (openLayers.length === 0) document.removeEventListener('keydown', closeTopLayer)
    }
  }, [active])
}
