/** Red, green and blue from 0 to 255, and how opaque it is from 0 to 1. */
export type Rgba = [number, number, number, number]

const brush = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
const known = new Map<string, Rgba>()

/** Any colour that the browser understands, as it paints it. */
export function readColour(colour: string): Rgba {
  let rgba = known.get(colour)
  if (!rgba) {
    brush.clearRect(0, 0, 1, 1)
    brush.fillStyle = colour
    brush.fillRect(0, 0, 1, 1)
    const [r = 0, g = 0, b = 0, a = 0] = brush.getImageData(0, 0, 1, 1).data
    rgba = [r, g, b, a / 255]
    known.set(colour, rgba)
  }
  return rgba
}

export function over([r, g, b, a]: Rgba, ground: Rgba): Rgba {
  const mix = (value: number, below: number) => value * a + below * (1 - a)
  return [mix(r, ground[0]), mix(g, ground[1]), mix(b, ground[2]), 1]
}

/** The contrast ratio of the WCAG, from 1 to 21. */
export function contrast(colour: Rgba, ground: Rgba): number {
  const [light = 0, dark = 0] = [luminance(over(colour, ground)), luminance(ground)].sort((a, b) => b - a)
  return (light + 0.05) / (dark + 0.05)
}

function luminance([r, g, b]: Rgba): number {
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b)
}

function linear(value: number): number {
  const part = value / 255
  return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
}

/** The colour behind an element: the washes over the nearest ground that lets nothing through. */
export function groundOf(element: Element): Rgba {
  const layers: Rgba[] = []
  for (let at: Element | null = element; at; at = at.parentElement ?? hostOf(at)) {
    const layer = readColour(getComputedStyle(at).backgroundColor)
    layers.push(layer)
    if (layer[3] === 1) break
  }
  return layers.reduceRight((ground, layer) => over(layer, ground))
}

function hostOf(element: Element): Element | null {
  const root = element.getRootNode()
  return root instanceof ShadowRoot ? root.host : null
}
