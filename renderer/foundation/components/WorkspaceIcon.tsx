/*
 * Looks up the lucide drawing for an icon id and renders it with a shared class.
 */
import {
  Briefcase,
  Building2,
  FlaskConical,
  FolderKanban,
  House,
  Leaf,
  type LucideIcon,
  Rocket,
  Target,
  Wrench,
  Zap,
} from 'lucide-react'
import type { WorkspaceIconId } from '../../../shared/workspaces/workspaceIcons'

/**
 * The Record type demands an entry for each WorkspaceIconId, so a new id won't compile without a
 * drawing here.
 */
const workspaceIconMap: Record<WorkspaceIconId, LucideIcon> = {
  'folder-kanban': FolderKanban,
  building: Building2,
  rocket: Rocket,
  briefcase: Briefcase,
  wrench: Wrench,
  leaf: Leaf,
  zap: Zap,
  target: Target,
  flask: FlaskConical,
  home: House,
}

/** A workspace without an icon, or with one that this version doesn't know, shows none. */
export function WorkspaceIcon({ icon, size = 16 }: { icon: string | null | undefined; size?: number }) {
  // With `in` instead of hasOwn, a string like 'toString' would find an inherited member; this
  // check is also what makes the cast below hold.
  if (!icon || !Object.hasOwn(workspaceIconMap, icon)) return null
  const Icon = workspaceIconMap[icon as WorkspaceIconId]
  return <Icon className="workspace-icon" size={size} />
}
