/*
 * Takes four commits of which only the sha is known through repair, removal and a second repair.
 * Their projects differ in what can still be read: one answers, one is closed, and one is closed
 * but has a mirror.
 */
import { beforeEach, expect, test } from 'vitest'
import type { LongTaskProgress } from '../../shared/sync/longTasks'
import { listGitCommitsFromDb } from '../store/gitlab/commitQueries'
import { deleteGitCommitsByIds, upsertGitCommits } from '../store/gitlab/gitCommits'
import type { GitLabProjectRecord } from '../store/gitlab/gitlabProjects'
import { gitCommitId } from '../store/gitlab/recordIds'
import { openTestStore } from '../store/testing/openTestStore'
import { sampleCommit } from '../store/testing/sampleCommit'
import { removeIncompleteGitCommits, repairIncompleteGitCommits } from './repairCommits'
import { cloneCachedGitLabProject } from './repositoryMirrors'
import { connectTestGitLab, storeTestProject } from './testing'

beforeEach(() => void openTestStore())

test('reads commits again of which only the sha is known, from GitLab or else from a mirror', async () => {
  const connected = await connectTestGitLab()
  const { site, connection } = connected
  const projects = [site.projects[0]!, site.addProject(), site.addProject()]
  const [shop, closed, mirrored] = projects.map(project => storeTestProject(connected, project))
  // Stores a commit as incomplete: the sha stands in for its title and message, and it has no
  // author.
  const keepSha = ({ id, source }: GitLabProjectRecord, sha: string) => {
    const commit = sampleCommit(1, {
      id: gitCommitId(connection.id, source.externalId, sha),
      projectId: id,
      sha,
      shortSha: sha.slice(0, 8),
      title: sha,
      message: sha,
      authorName: '',
      authorEmail: undefined,
    })
    upsertGitCommits(connection.id, [commit])
  }
  const push = async (index: number) =>
    (await site.push({ message: `QM-1 Number ${index}` }, projects[index]))[0]!
  const shas = [await push(0), await push(1), await push(2)]
  // The mirror has to be made while GitLab still gives out the repository, which is switched off
  // below. Removing all commits afterwards makes sure that repair starts from bare shas only.
  await cloneCachedGitLabProject(mirrored!.id)
  removeAll()
  // No push made this sha, so it stays incomplete even in a project that GitLab answers for.
  keepSha(shop!, 'f'.repeat(40))
  for (const [index, project] of [shop!, closed!, mirrored!].entries()) keepSha(project, shas[index]!)
  for (const project of projects.slice(1)) project.switchedOff = ['repository']

  const told: LongTaskProgress[] = []
  const repaired = await repairIncompleteGitCommits(progress => void told.push(progress))
  // Repaired are the shop's commit, from GitLab, and the mirrored one, from its mirror. The
  // made-up sha and the closed project's commit remain.
  expect(repaired).toEqual({ incompleteBefore: 4, repaired: 2, removed: 0, remaining: 2 })
  const titles = () => listGitCommitsFromDb({ connectionId: connection.id }).map(({ title }) => title)
  expect(titles()).toEqual(expect.arrayContaining(['QM-1 Number 0', 'QM-1 Number 2']))
  expect(told.at(-1)).toMatchObject({
    message: 'Finished — 2 repaired, 2 still incomplete.',
    detail: 'Try Sync GitLab or remove remaining incomplete commits.',
    phase: 'complete',
  })
  expect(removeIncompleteGitCommits()).toEqual({ removed: 2, remaining: 0 })
  expect(titles()).toHaveLength(2)

  site.requests = []
  await repairIncompleteGitCommits(progress => void told.push(progress))
  expect(told.at(-1)).toMatchObject({ message: 'No incomplete commits in cache.', percent: 100 })
  // With nothing incomplete, repair ends before it asks GitLab for anything.
  expect(site.requests).toEqual([])

  function removeAll() {
    const ids = listGitCommitsFromDb({ connectionId: connection.id }).map(({ id }) => id)
    deleteGitCommitsByIds(ids)
  }
})
