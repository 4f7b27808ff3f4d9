import { AsyncLocalStorage } from 'node:async_hooks'
import type { Database } from 'better-sqlite3'
import { DEFAULT_WORKSPACE_ID } from '../../../shared/workspaces/workspaces'
import { readAppPreferencesRow } from './preferenceRows'
import { ensureDefaultWorkspaceExists } from './workspaces'

let shown: string | undefined
const scope = new AsyncLocalStorage<{ workspaceId: string | undefined }>()

/** Part of opening the database: the workspace that was active last is shown again. */
export function primeWorkspaceContext(database: Database): void {
  ensureDefaultWorkspaceExists(database)
  shown = readAppPreferencesRow(database)?.lastActiveWorkspaceId ?? DEFAULT_WORKSPACE_ID
}

/** The workspace that is shown now, whatever the caller began with. */
export function peekActiveWorkspaceId(): string | undefined {
  return shown
}

/** A request that switches the workspace goes on in the new one. */
export function setActiveWorkspaceId(workspaceId: string): void {
  shown = workspaceId
  const own = scope.getStore()
  if (own) own.workspaceId = workspaceId
}

/** The workspace of the request or run that is going on, if one is. */
export function ownWorkspaceId(): string | undefined {
  const own = scope.getStore()
  if (!own) return undefined
  // The very first request may begin before the database is open.
  own.workspaceId ??= shown
  return own.workspaceId
}

/** `work` belongs to the workspace that is active now, to its end. */
export function inActiveWorkspace<Result>(work: () => Result): Result {
  return inWorkspace(undefined, work)
}

/** `work` belongs to the named workspace, to its end; without a name, to the one that is active now. */
export function inWorkspace<Result>(workspaceId: string | undefined, work: () => Result): Result {
  return scope.run({ workspaceId: workspaceId ?? shown }, work)
}
