/*
 * Puts the state, size and outcome of a repository's mirror into words for the user. The functions
 * keep no state and don't depend on each other.
 */
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { failureText } from '../../foundation/failureText'

const MEGABYTE = 1024 * 1024

export function formatMirrorStatus(status: GitLabProject['mirrorStatus']): string {
  return status === 'none' ? 'API only' : status.charAt(0).toUpperCase() + status.slice(1)
}

export function formatRepositorySize(bytes: number | undefined): string {
  // Zero and undefined both count as an unknown size.
  if (!bytes) return '—'
  // Small sizes are lifted to 1 KB, as 300 bytes would round to 0. Megabytes are the largest unit,
  // so 3 GB reads `3072 MB`.
  if (bytes < MEGABYTE) return `${Math.max(1, Math.round(bytes / 1024))} KB`
  return `${Math.round(bytes / MEGABYTE)} MB`
}

export function formatMirrorSuccessMessage(action: 'clone' | 'fetch', path: string, commits: number): string {
  if (action === 'clone')
    return commits > 0
      ? `Cloned ${path}. Ingested ${commits} commits from the mirror.`
      : `Cloned ${path}. No commits were ingested from the mirror — run Sync GitLab to load commits via the API.`
  return commits > 0
    ? `Fetched updates for ${path}. Ingested ${commits} new commits.`
    : `Fetched ${path}. No new commits to ingest.`
}

export function formatMirrorErrorMessage(failure: unknown, fallback: string): string {
  const text = failureText(failure, fallback)
  // Git's complaint about a branch without commits is replaced by a hint; other failures keep
  // their text.
  return /does not have any commits yet/i.test(text)
    ? 'This repository has no commits yet. The local mirror is ready; run Pull again after the first commit lands.'
    : text
}
