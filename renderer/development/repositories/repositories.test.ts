/*
 * Checks the plain functions behind the repositories view: texts for sizes, statuses and errors,
 * the choice and progress of a batch, and sorting, searching and ticking. Each takes values and
 * returns values, so nothing is drawn or mocked.
 */
import { expect, test } from 'vitest'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { filterProjects, sortProjects, toggleAllShown } from './chooseProjects'
import {
  actionLabel,
  batchPercent,
  completeMessage,
  type MirrorBatchProgress,
  projectsEligibleForClone,
  projectsEligibleForPull,
  runningMessage,
} from './mirrorBatch'
import { formatMirrorErrorMessage, formatMirrorStatus, formatRepositorySize } from './mirrorTexts'

const project = (path: string, fields: Partial<GitLabProject> = {}): GitLabProject => ({
  id: path,
  source: { providerId: 'gitlab', externalId: path, url: '' },
  pathWithNamespace: path,
  name: path,
  webUrl: '',
  mirrorStatus: 'none',
  ...fields,
})

// The unit changes at 1024 × 1024 bytes, not at the rounded figure: 1_048_064 bytes are 1023.5 KB
// and show as 1024 KB, while 512 more make 1 MB.
test.each([
  [undefined, '—'],
  [0, '—'],
  [1, '1 KB'],
  [1_048_064, '1024 KB'],
  [1_048_576, '1 MB'],
  [1_572_864, '2 MB'],
])('%s bytes are %s', (bytes, text) => {
  expect(formatRepositorySize(bytes)).toBe(text)
})

test('a refused clone keeps every line that git and the service said', () => {
  // Electron puts this in front of an error that a handler in the main process throws, so it must
  // be cut off.
  const wrapped = "Error invoking remote method 'gitlab:cloneProject': Error: "
  expect(formatMirrorErrorMessage(new Error(`${wrapped}remote: No access.\nfatal: denied`), '')).toBe(
    'remote: No access.\nfatal: denied',
  )
  expect(formatMirrorErrorMessage(new Error(`${wrapped}main DOES NOT have any commits yet`), '')).toMatch(
    /^This repository has no commits yet\./,
  )
  expect(formatMirrorErrorMessage(undefined, 'Clone failed.')).toBe('Clone failed.')
})

test('a batch takes the ticked repositories that its action makes sense for', () => {
  const projects = (['none', 'cloning', 'ready', 'error'] as const).flatMap(mirrorStatus => [
    project(mirrorStatus, { mirrorStatus, selected: true }),
    project(`unticked ${mirrorStatus}`, { mirrorStatus }),
  ])
  // `cloning` is in neither batch, and a failed clone may be tried again.
  expect(projectsEligibleForClone(projects).map(({ id }) => id)).toEqual(['none', 'error'])
  expect(projectsEligibleForPull(projects).map(({ id }) => id)).toEqual(['ready'])
  expect(formatMirrorStatus('none')).toBe('API only')
})

test('a batch says which repository it is at, and how it ended', () => {
  const batch: MirrorBatchProgress = {
    action: 'clone',
    phase: 'running',
    completed: 2,
    total: 3,
    currentProject: 'acme/api',
    succeeded: 1,
    failed: 1,
    commitsIngested: 1234,
    errors: [],
  }
  // Two of three done is 66.7, rounded to 67. The message counts the one under way, hence 2 + 1.
  expect([batchPercent(batch), runningMessage(batch)]).toEqual([67, 'Cloning acme/api (3 of 3)'])
  const done = { ...batch, phase: 'complete', completed: 3, succeeded: 2 } as const
  expect([actionLabel('clone', 'complete'), batchPercent(done), completeMessage(done)]).toEqual([
    'Clone complete',
    100,
    `Cloned 2 of 3 repositories. Ingested ${(1234).toLocaleString()} commits.`,
  ])
})

test('ticking all that a search shows leaves the others as they are', () => {
  const projects = sortProjects(
    ['acme/web', 'acme/Api', 'infra/api-10', 'infra/api-9'].map(path => project(path)),
  )
  // Case is ignored and digits compare as numbers, so 9 comes before 10.
  expect(projects.map(({ id }) => id)).toEqual(['acme/Api', 'acme/web', 'infra/api-9', 'infra/api-10'])
  const shown = filterProjects(projects, ' API ')
  expect(shown).toHaveLength(3)
  // One of the three shown is ticked already, so the first toggle appends the missing two. With
  // all three ticked, the second removes them and keeps `acme/web`, which the search hides.
  const all = toggleAllShown(['acme/web', 'acme/Api'], shown)
  expect(all).toEqual(['acme/web', 'acme/Api', 'infra/api-9', 'infra/api-10'])
  expect(toggleAllShown(all, shown)).toEqual(['acme/web'])
})
