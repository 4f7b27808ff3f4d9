const GAP = 4
const MARGIN = 8
/** Three options: with less room than that the menu rather reaches over the window's edge. */
const LEAST_HEIGHT = 96

interface SelectMenuPlace {
  placement: 'bottom' | 'top'
  minWidth: number
}

/** Where the menu of a trigger lies in the window, as properties of its inline style. */
export function computeSelectMenuStyle(
  trigger: Pick<DOMRect, 'left' | 'top' | 'bottom' | 'width'>,
  view: { width: number; height: number },
  { placement, minWidth }: SelectMenuPlace,
): Record<string, string> {
  const width = Math.max(trigger.width, minWidth)
  const left = Math.max(MARGIN, Math.min(trigger.left, view.width - MARGIN - width))
  const up = placement === 'top'
  const edge = (up ? view.height - trigger.top : trigger.bottom) + GAP
  return {
    left: `${left}px`,
    width: `${width}px`,
    [up ? 'bottom' : 'top']: `${edge}px`,
    '--menu-room': `${Math.max(LEAST_HEIGHT, view.height - edge - MARGIN)}px`,
  }
}
