/*
 * Searches the code of the attached repositories, or of those that match a path. Each is searched
 * in its mirror if possible, else through GitLab, and gets its own entry in the answer, even when
 * nothing matched.
 */
import { searchGitLabProjectBlobs } from '../../../gitlab/client/repository'
import { searchMirrorCode } from '../../../gitlab/mirrors/readMirror'
import type { BrainstormTurn } from '../../brainstorm/brainstormTurn'
import { limit, requiredText, text } from '../parameters'
import { defineTool } from '../tool'
import { readRepo, selectAttachedRepos } from './attachedRepos'

export const searchRepoCode = defineTool({
  name: 'search_repo_code',
  description:
    "Search code in a repo attached to this brainstorm session (substring/keyword search over file contents). Only searches repos the user has attached via 'Add context'.",
  parameters: {
    query: requiredText(),
    repoPath: text(
      "Optional: the attached repo's path (e.g. 'acme/notifications-service'). Omit to search all attached repos.",
    ),
    limit: limit(30, 15),
  },
  async run({ query, repoPath, limit }, turn: BrainstormTurn) {
    const { site, repos } = await selectAttachedRepos(turn, repoPath)
    const results = []
    // The repositories are searched one after another, each with the full limit: a limit of 15
    // over three repositories allows for 45 matches.
    for (const repo of repos) {
      const { source, found } = await readRepo(
        repo,
        ({ mirrorPath, ref }) => searchMirrorCode(mirrorPath, ref, query, limit),
        () => searchGitLabProjectBlobs(site, repo, query, limit),
      )
      // The source is given for each repository, since one may have a readable mirror and the next
      // none.
      results.push({ repo: repo.pathWithNamespace, source, matches: found })
    }
    return results
  },
})
