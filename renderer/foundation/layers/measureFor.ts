/** Where an element and the window's edges lie in the lengths of a layer, which may be zoomed. */
export function measureFor(
  layer: Element,
  element: Element,
): { place: DOMRect; view: { width: number; height: number } } {
  const zoom = layer.currentCSSZoom
  const { x, y, width, height } = element.getBoundingClientRect()
  return {
    place: new DOMRect(x / zoom, y / zoom, width / zoom, height / zoom),
    view: { width: innerWidth / zoom, height: innerHeight / zoom },
  }
}
