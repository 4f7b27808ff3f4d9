/*
 * Lists recent commits that touched a path, each with the keys of the tickets linked to it. The
 * log comes from the local mirror alone, while the links come from the store, where they are found
 * by an id built from the connection, the repository and the commit.
 */
import { logMirrorPath } from '../../../gitlab/mirrors/readMirror'
import { listCommitTicketLinksForCommit } from '../../../store/gitlab/commitTicketLinks'
import { gitCommitId } from '../../../store/gitlab/recordIds'
import type { BrainstormTurn } from '../../brainstorm/brainstormTurn'
import { limit, requiredText } from '../parameters'
import { defineTool } from '../tool'
import { cleanPath, mirrorFor, selectAttachedRepos } from './attachedRepos'

const SHORT_SHA_LENGTH = 8

export const gitLogForPath = defineTool({
  name: 'git_log_for_path',
  description:
    "Recent commits that touched a file or directory in an attached repo (from the local mirror), annotated with linked Jira ticket keys. Use for 'who owns this code / when did it change and why'.",
  parameters: {
    repoPath: requiredText("The attached repo's path (e.g. 'acme/notifications-service')."),
    filePath: requiredText('File or directory path within the repo.'),
    limit: limit(30, 15),
  },
  async run({ repoPath, filePath, limit }, turn: BrainstormTurn) {
    const { site, repos } = await selectAttachedRepos(turn, repoPath)
    const repo = repos[0]!
    // This has to come before the path is cleaned, since a blank one would otherwise turn into the
    // root below.
    if (!filePath.trim()) throw new Error('filePath is required.')
    // Path history has no way through GitLab here, so the mirror is asked for directly and its
    // absence is an error.
    const mirror = mirrorFor(repo)
    if (!mirror)
      throw new Error(
        'This repo has no ready local mirror. Clone it from the Repos view to enable path history.',
      )
    // "/" is cleaned to an empty text, and "." then stands for the root.
    const path = cleanPath(filePath) || '.'
    // Git's own message would name folders of this machine to the model.
    const log = await logMirrorPath(mirror.mirrorPath, mirror.ref, path, limit).catch(cause => {
      // The cause is kept for whoever handles the error, apart from the message.
      throw new Error("This repo's local mirror can't be read at the moment.", { cause })
    })
    const commits = log.map(({ sha, title, authorName, committedAt }) => {
      // The id needs the full hash. The short one, of 8 characters, is only for the answer.
      const commitId = gitCommitId(site.connection.id, repo.source.externalId, sha)
      const keys = listCommitTicketLinksForCommit(commitId).map(({ jiraKey }) => jiraKey)
      return {
        sha: sha.slice(0, SHORT_SHA_LENGTH),
        title,
        author: authorName,
        committedAt,
        ticketKeys: keys.length ? keys : undefined,
      }
    })
    return { repo: repo.pathWithNamespace, path, commits }
  },
})
