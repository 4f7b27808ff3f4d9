/** In the order of the icon picker. */
export const workspaceIconIds = [
  'folder-kanban',
  'building',
  'rocket',
  'briefcase',
  'wrench',
  'leaf',
  'zap',
  'target',
  'flask',
  'home',
] as const
export type WorkspaceIconId = (typeof workspaceIconIds)[number]
