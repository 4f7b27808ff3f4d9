import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'

export type MirrorAction = 'clone' | 'pull'

/** How far a batch over several repositories has come. */
export interface MirrorBatchProgress {
  action: MirrorAction
  phase: 'running' | 'complete'
  completed: number
  total: number
  /** The path of the repository that is being cloned or pulled. */
  currentProject?: string
  succeeded: number
  failed: number
  commitsIngested: number
  /** A line for each repository that failed, once all are done. */
  errors: string[]
}

const WORDS = {
  clone: { title: 'Cloning mirrors', done: 'Clone complete', doing: 'Cloning', did: 'Cloned' },
  pull: { title: 'Pulling mirrors', done: 'Pull complete', doing: 'Pulling', did: 'Pulled' },
}

export function projectsEligibleForClone(projects: readonly GitLabProject[]): GitLabProject[] {
  return projects.filter(
    ({ selected, mirrorStatus }) => selected && mirrorStatus !== 'ready' && mirrorStatus !== 'cloning',
  )
}

export function projectsEligibleForPull(projects: readonly GitLabProject[]): GitLabProject[] {
  return projects.filter(({ selected, mirrorStatus }) => selected && mirrorStatus === 'ready')
}

export function batchPercent({ phase, completed, total }: MirrorBatchProgress): number {
  return phase === 'complete' || total === 0 ? 100 : Math.round((completed / total) * 100)
}

export function batchPosition({ completed, total }: MirrorBatchProgress): number {
  return Math.min(completed + 1, total)
}

export function actionLabel(action: MirrorAction, phase: MirrorBatchProgress['phase']): string {
  return phase === 'running' ? WORDS[action].title : WORDS[action].done
}

export function runningMessage(batch: MirrorBatchProgress): string {
  const position = `(${batchPosition(batch)} of ${batch.total})`
  const { doing } = WORDS[batch.action]
  return batch.currentProject
    ? `${doing} ${batch.currentProject} ${position}`
    : `${doing} repositories ${position}…`
}

export function completeMessage({ action, succeeded, total, commitsIngested }: MirrorBatchProgress): string {
  return `${WORDS[action].did} ${succeeded} of ${total} repositories. Ingested ${commitsIngested.toLocaleString()} commits.`
}

/** How a batch of a single repository ended. It has no banner to list failures in, so they follow in the same text. */
export function singleTargetMessage({
  action,
  succeeded,
  total,
  commitsIngested,
  errors,
}: MirrorBatchProgress) {
  const text = `${WORDS[action].did} ${succeeded} of ${total} repositories. Ingested ${commitsIngested} commits.`
  return [text, errors.join(' · ')].filter(Boolean).join(' ')
}

/** What is being done to the repositories' mirrors: one piece of work at a time, a batch included. */
export interface MirrorWork {
  working: boolean
  /** The repository being cloned or pulled. */
  projectId?: string
  message?: { kind: 'info' | 'error'; text: string }
  batch?: MirrorBatchProgress
}
