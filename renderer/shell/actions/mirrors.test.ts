/*
 * Checks how clones and pulls report their progress, their failures and a change of workspace in
 * the middle. The bridge is stubbed, and held answers stop a pull at a chosen repository so that
 * the test can switch workspaces before it ends.
 */
import { expect, test, vi } from 'vitest'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { bootstrapOf, openShell } from '../testing/openShell'

/**
 * Six is one more than the five after which a running batch refreshes the table, so both the
 * refresh on the way and the one at the end occur.
 */
const projects = Array.from(
  { length: 6 },
  (_, index) => ({ id: `p${index}`, pathWithNamespace: `acme/${index}` }) as GitLabProject,
)

test('a batch goes on after a failure, and names what failed', async () => {
  const refreshGitLabProjects = vi.fn(async () => projects)
  const { store, actions } = openShell({
    refreshGitLabProjects,
    async cloneGitLabProject(id) {
      // Only the second repository fails. The text has the wrapping that Electron puts around
      // errors of a remote call, which must not reach the message.
      if (id === 'p1')
        throw new Error("Error invoking remote method 'gitlab:cloneProject': Error: Denied.\nfatal")
      return { mirrorPath: '', commitsIngested: 10 }
    },
  })
  await actions.mirrorProjects('clone', projects)
  // Once after the fifth repository and once at the end. The failed one counts towards the five,
  // as it is completed too.
  expect(refreshGitLabProjects).toHaveBeenCalledTimes(2)
  expect(store.get().mirrorWork).toEqual({
    working: false,
    batch: {
      action: 'clone',
      phase: 'complete',
      completed: 6,
      total: 6,
      succeeded: 5,
      failed: 1,
      commitsIngested: 50,
      errors: ['acme/1: Denied.\nfatal'],
    },
  })

  // A batch of one reports through a message instead of a batch summary, and the summary of the
  // run before is gone.
  await actions.mirrorProjects('clone', [projects[1]!])
  expect(store.get().mirrorWork).toEqual({
    working: false,
    message: {
      kind: 'error',
      text: 'Cloned 0 of 1 repositories. Ingested 0 commits. acme/1: Denied.\nfatal',
    },
  })
})

test("a batch ends with its workspace: the next repositories are another client's", async () => {
  const first = heldAnswer<{ commitsIngested: number }>()
  const fetchGitLabMirror = vi.fn(() => first.answer)
  const { store, actions } = openShell({ fetchGitLabMirror })
  // Not awaited, because the first pull stays open until the test answers it below.
  const batch = actions.mirrorProjects('pull', projects)
  await actions.handleSelectWorkspace('client')
  first.give({ commitsIngested: 1 })
  await batch
  // The answer arrives after the switch, so the loop must stop before it asks for the second of
  // six repositories.
  expect(fetchGitLabMirror).toHaveBeenCalledTimes(1)
  expect(store.get().mirrorWork).toEqual({ working: false })
})

test('whoever comes back reads what ended because one left', async () => {
  // The first pull is answered at once with 4 commits; the later ones wait for this answer, so the
  // batch halts at p1.
  const pull = heldAnswer<{ commitsIngested: number }>()
  const held = heldAnswer<never>()
  const listGitLabProjects = vi.fn(async () => [projects[0]!])
  const { store, actions } = openShell({
    listGitLabProjects,
    fetchGitLabMirror: vi.fn(() => pull.answer).mockResolvedValueOnce({ commitsIngested: 4 }),
    syncGitLab: () => held.answer,
    syncJira: () => held.answer,
    async setActiveWorkspace(id) {
      // The back end stops syncs before it answers a switch of workspaces.
      held.fail(new Error('Sync cancelled.'))
      // The syncs are declared further down, which works because this body runs only when the
      // workspace is switched.
      await Promise.all(syncs)
      return bootstrapOf(id)
    },
  })
  const batch = actions.mirrorProjects('pull', projects)
  const syncs = [actions.syncGitLab(), actions.runJiraSync()]
  // Waits until the batch has moved on to its second repository, so the switch happens in the
  // middle of a pull.
  await expect.poll(() => store.get().mirrorWork.projectId).toBe('p1')
  await actions.handleSelectWorkspace('client')
  // The notes about what ended belong to the workspace that was left, so the other one shows none.
  expect(store.get().gitlabSyncMessage).toBeUndefined()
  await actions.handleSelectWorkspace('home')
  const told = {
    syncMessage: 'The sync ended when another workspace was shown.',
    gitlabSyncState: 'idle',
    gitlabSyncMessage: 'The GitLab sync ended when another workspace was shown.',
    mirrorWork: {
      working: false,
      message: {
        kind: 'info',
        text: 'Pulling mirrors ended when another workspace was shown.',
      },
    },
  }
  expect(store.get()).toMatchObject(told)
  // From here the list has all six projects, which reveals whether the ended batch still reads it
  // again.
  listGitLabProjects.mockResolvedValue(projects)
  // The pull ends only after the user is back. The batch must not go on or replace the message,
  // but the table has to be refreshed.
  pull.give({ commitsIngested: 1 })
  await batch
  expect(store.get()).toMatchObject({ mirrorWork: told.mirrorWork, gitlabProjects: projects })
})

test('a pull that finds its clone damaged lets it be cloned again', async () => {
  const damaged = [{ ...projects[0]!, mirrorStatus: 'error' as const }]
  const { store, actions } = openShell({
    listGitLabProjects: async () => damaged,
    async fetchGitLabMirror() {
      throw new Error('The local copy is damaged. Clone it again.')
    },
  })
  // The pull fails, yet the list is read again afterwards. That is how the error status, which the
  // back end keeps on the project, reaches the state.
  await actions.mirrorProject('pull', projects[0]!)
  expect(store.get().gitlabProjects).toEqual(damaged)
})
