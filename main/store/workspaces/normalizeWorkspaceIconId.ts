/*
 * Turns an icon as stored or given into a known id: an id passes unchanged, a listed emoji is
 * translated, and anything else gives undefined, as null and the empty string do.
 */
import { type WorkspaceIconId, workspaceIconIds } from '../../../shared/workspaces/workspaceIcons'

/** Earlier versions stored the icon as an emoji. */
const iconsOfEmoji: Record<string, WorkspaceIconId> = {
  '\u{1F4CB}': 'folder-kanban',
  '\u{1F3E2}': 'building',
  '\u{1F680}': 'rocket',
  '\u{1F4BC}': 'briefcase',
  '\u{1F6E0}\u{FE0F}': 'wrench',
  '\u{1F33F}': 'leaf',
  '\u{26A1}': 'zap',
  '\u{1F3AF}': 'target',
  '\u{1F52C}': 'flask',
  '\u{1F3E0}': 'home',
}

export function normalizeWorkspaceIconId(icon?: string | null): WorkspaceIconId | undefined {
  if (!icon) return undefined
  // `Object.hasOwn` keeps a text such as 'constructor' from finding an inherited member.
  return (
    workspaceIconIds.find(id => id === icon) ??
    (Object.hasOwn(iconsOfEmoji, icon) ? iconsOfEmoji[icon] : undefined)
  )
}
