/*
 * Picks child elements or one child by its tag among the direct children only, but joins text from
 * every depth below an element.
 */
import type { StorageElement } from './parseStorage'

export function elements({ children }: StorageElement): StorageElement[] {
  return children.filter(child => typeof child !== 'string')
}

export function findChild(element: StorageElement, tag: string): StorageElement | undefined {
  return elements(element).find(child => child.tag === tag)
}

export function rawText({ children }: StorageElement): string {
  return children.map(child => (typeof child === 'string' ? child : rawText(child))).join('')
}
