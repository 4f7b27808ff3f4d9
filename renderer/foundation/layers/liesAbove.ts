/**
 * Whether an element belongs to a layer over the one that holds the box. Dialogs and menus are added to the
 * end of the body, so of two children of the body the later one lies above.
 */
export function liesAbove(element: Element, box: Element): boolean {
  const [own, other] = [box, element].map(each => each.closest('body > *'))
  return Boolean(own && other && own.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING)
}
