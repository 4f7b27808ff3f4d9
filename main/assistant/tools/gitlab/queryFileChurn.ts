/*
 * Ranks files by how many stored commits touched them, optionally below a folder and within a time
 * window. The bounds are read and the folder is rewritten before the store is asked.
 */
import { queryFileChurnFromDb } from '../../../store/gitlab/commitChangedPaths'
import { readBounds } from '../insights/timeBounds'
import { limit, text } from '../parameters'
import { defineTool } from '../tool'
import { requireGitLab } from './gitlabConnection'

export const queryFileChurn = defineTool({
  name: 'query_file_churn',
  description:
    'Files ranked by how many commits touched them — hotspots and risky areas. Optionally scoped to a path prefix and time window.',
  parameters: {
    pathPrefix: text(),
    since: text('ISO date.'),
    until: text('ISO date.'),
    limit: limit(50, 25),
  },
  // Without a folder the prefix is empty and covers everything. Of "./src/" the rewriting below
  // leaves "src/", of "." nothing, while ".github" stays, as no slash follows its dot.
  async run({ since, until, pathPrefix: below = '', limit }) {
    const bounds = readBounds({ since, until })
    // Models write folders as a shell does, and git knows them only from the root.
    const pathPrefix = below.replace(/^(\.?\/)+|^\.$/, '')
    const files = await queryFileChurnFromDb(requireGitLab().id, { pathPrefix, limit, ...bounds })
    return {
      files,
      note: files.length
        ? undefined
        : 'No changed-path data for this filter. Coverage grows as mirror syncs ingest history (git log --name-status).',
    }
  },
})
