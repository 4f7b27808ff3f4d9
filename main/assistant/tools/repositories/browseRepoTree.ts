/*
 * Lists a folder of one attached repository. The repository is chosen by path, the folder's path
 * is cleaned, and the entries come from the local mirror or, failing that, from GitLab, with the
 * answer saying which.
 */
import { listGitLabRepositoryTree } from '../../../gitlab/client/repository'
import { listMirrorTree } from '../../../gitlab/mirrors/readMirror'
import type { BrainstormTurn } from '../../brainstorm/brainstormTurn'
import { requiredText, text } from '../parameters'
import { defineTool } from '../tool'
import { cleanPath, readRepo, refOf, selectAttachedRepos } from './attachedRepos'

export const browseRepoTree = defineTool({
  name: 'browse_repo_tree',
  description: "List files and folders at a path in an attached repo's default branch.",
  parameters: {
    repoPath: requiredText("The attached repo's path (e.g. 'acme/notifications-service')."),
    path: text('Directory path to list; omit for the repo root.'),
  },
  async run({ repoPath, path: asked = '' }, turn: BrainstormTurn) {
    const { site, repos } = await selectAttachedRepos(turn, repoPath)
    // An empty selection has already thrown, so there is a first one. An exact path wins over
    // longer paths that contain it.
    const repo = repos[0]!
    // "./src/" becomes "src", and "." or "/" becomes the empty path of the root.
    const path = cleanPath(asked)
    const { source, found } = await readRepo(
      repo,
      ({ mirrorPath, ref }) => listMirrorTree(mirrorPath, ref, path),
      () => listGitLabRepositoryTree(site, repo, refOf(repo), path),
    )
    return { repo: repo.pathWithNamespace, source, entries: found }
  },
})
