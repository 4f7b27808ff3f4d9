import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import {
  type MirrorAction,
  type MirrorBatchProgress,
  type MirrorWork,
  singleTargetMessage,
} from '../../development/repositories/mirrorBatch'
import {
  formatMirrorErrorMessage,
  formatMirrorSuccessMessage,
} from '../../development/repositories/mirrorTexts'
import type { AppStore } from '../state/appStore'
import { rereadLists } from '../state/reload'

/** After so many repositories of a batch their table is read again, and shows how far the batch has come. */
const REFRESH_EVERY = 5

/** Clones and pulls go on when the code view is left, but not when another workspace is shown. */
export const mirrorActions = (store: AppStore, refreshGitLabProjects: () => Promise<void>) => {
  const { get, set, forThisWorkspace, bridge } = store
  const changeWork = (change: Partial<MirrorWork>) => set({ mirrorWork: { ...get().mirrorWork, ...change } })

  async function mirror(action: MirrorAction, projectId: string): Promise<number> {
    const reply = await (action === 'clone'
      ? bridge.cloneGitLabProject(projectId)
      : bridge.fetchGitLabMirror(projectId))
    return reply.commitsIngested
  }

  return {
    async mirrorProject(action: MirrorAction, { id, pathWithNamespace }: GitLabProject) {
      if (get().mirrorWork.working) return
      const settle = forThisWorkspace()
      changeWork({ working: true, projectId: id, message: undefined })
      let message: MirrorWork['message']
      try {
        const commits = await mirror(action, id)
        const done = action === 'clone' ? 'clone' : 'fetch'
        message = { kind: 'info', text: formatMirrorSuccessMessage(done, pathWithNamespace, commits) }
      } catch (error) {
        const text = formatMirrorErrorMessage(error, action === 'clone' ? 'Clone failed.' : 'Fetch failed.')
        message = { kind: 'error', text }
      }
      // The project's record tells of a failure as well, and of its new path when a pull finds that it has moved.
      if (settle({}))
        await (action === 'clone' ? refreshGitLabProjects() : rereadLists(store, ['gitlabProjects']))
      settle(({ mirrorWork }) => ({
        mirrorWork: { ...mirrorWork, working: false, projectId: undefined, message },
      }))
    },

    async mirrorProjects(action: MirrorAction, projects: GitLabProject[]) {
      if (get().mirrorWork.working || projects.length === 0) return
      const settle = forThisWorkspace()
      const single = projects.length === 1
      /** Counted in place; what the page is shown is a copy. */
      const batch: MirrorBatchProgress = {
        action,
        phase: 'running',
        completed: 0,
        total: projects.length,
        succeeded: 0,
        failed: 0,
        commitsIngested: 0,
        errors: [],
      }
      const errors: string[] = []
      changeWork({ message: undefined })
      for (const { id, pathWithNamespace } of projects) {
        const shownBatch = single ? undefined : { ...batch, currentProject: pathWithNamespace }
        changeWork({ working: true, projectId: id, batch: shownBatch })
        try {
          const commits = await mirror(action, id)
          batch.commitsIngested += commits
          batch.succeeded += 1
        } catch (error) {
          const text = formatMirrorErrorMessage(error, action === 'clone' ? 'Clone failed.' : 'Pull failed.')
          errors.push(`${pathWithNamespace}: ${text}`)
          batch.failed += 1
        }
        batch.completed += 1
        // Whoever leaves the workspace ends the batch, and may be back by now.
        const goesOn = () => settle({}) && get().mirrorWork.projectId === id
        if (!single && batch.completed % REFRESH_EVERY === 0 && goesOn()) await refreshGitLabProjects()
        if (!goesOn()) {
          // For somebody who is back, the last repository was still listed as being cloned.
          if (settle({})) await rereadLists(store, ['gitlabProjects'])
          return
        }
      }
      await refreshGitLabProjects()
      const complete: MirrorBatchProgress = { ...batch, phase: 'complete', errors }
      const outcome = single
        ? {
            message: {
              kind: errors.length > 0 ? 'error' : 'info',
              text: singleTargetMessage(complete),
            } as const,
          }
        : { batch: complete }
      settle({ mirrorWork: { working: false, ...outcome } })
    },

    dismissMirrorMessage() {
      changeWork({ message: undefined })
    },

    dismissMirrorBatch() {
      changeWork({ batch: undefined })
    },
  }
}
