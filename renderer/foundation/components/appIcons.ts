import type { AppIconId } from '../../../shared/workspaces/preferences'

/** The colours of the application icon, in the order in which they are offered. */
export const appIconCatalog: { id: AppIconId; label: string }[] = [
  { id: 'charcoal', label: 'Charcoal' },
  { id: 'blue', label: 'Blue' },
  { id: 'gremlin', label: 'Gremlin' },
  { id: 'lavender', label: 'Lavender' },
  { id: 'orange', label: 'Orange' },
  { id: 'rose', label: 'Rose' },
  { id: 'sage', label: 'Sage' },
  { id: 'sand', label: 'Sand' },
]

export function appIconImage(id: AppIconId): string {
  return `${import.meta.env.BASE_URL}app-icons/${id}.png`
}
