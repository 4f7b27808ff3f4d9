/*
 * Reads one file of an attached repository, a page at a time. The whole text is fetched on each
 * call, from the mirror or else from GitLab, and pageOf then cuts out the part that starts at the
 * offset.
 */
import { getGitLabRepositoryFile } from '../../../gitlab/client/repository'
import { readMirrorFile } from '../../../gitlab/mirrors/readMirror'
import type { BrainstormTurn } from '../../brainstorm/brainstormTurn'
import { pageOf } from '../pageOf'
import { offset, requiredText } from '../parameters'
import { defineTool } from '../tool'
import { cleanPath, readRepo, refOf, selectAttachedRepos } from './attachedRepos'

export const readRepoFile = defineTool({
  name: 'read_repo_file',
  description:
    "Read a file's contents from an attached repo's default branch. Long files are returned in chunks — pass offset to continue reading.",
  parameters: {
    repoPath: requiredText("The attached repo's path (e.g. 'acme/notifications-service')."),
    filePath: requiredText('File path within the repo.'),
    offset: offset('Character offset to continue reading a long file from.'),
  },
  async run({ repoPath, filePath: asked, offset }, turn: BrainstormTurn) {
    const { site, repos } = await selectAttachedRepos(turn, repoPath)
    const repo = repos[0]!
    const filePath = cleanPath(asked)
    // The check follows the cleaning, so "/" and ".", which name the root and no file, are refused
    // as well.
    if (!filePath) throw new Error('filePath is required.')
    const { source, found } = await readRepo(
      repo,
      ({ mirrorPath, ref }) => readMirrorFile(mirrorPath, ref, filePath),
      async () => (await getGitLabRepositoryFile(site, repo, refOf(repo), filePath)).content,
    )
    // With 20,000 characters and offset 16,000, the last 4,000 are returned without nextOffset,
    // which tells the model that the end is reached.
    const { part, ...rest } = pageOf(found, offset)
    return { repo: repo.pathWithNamespace, source, file: { path: filePath, content: part, ...rest } }
  },
})
