import type { ComponentType } from 'react'

/** What a file in sections/ exports. */
interface Section {
  title: string
  /** Sections without one come last, by title. */
  order?: number
  Section: ComponentType
}

const modules = import.meta.glob<Section>('./sections/*.tsx', { eager: true })

export const sections = Object.values(modules).sort(
  (a, b) => (a.order ?? 100) - (b.order ?? 100) || a.title.localeCompare(b.title),
)
