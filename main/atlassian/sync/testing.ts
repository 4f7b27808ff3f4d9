import {
  type JiraSyncProgress,
  jiraSyncProgressSchema,
  jiraSyncResultSchema,
} from '../../../shared/jira/jiraSync'
import type { AtlassianSite, SiteOptions } from '../../../test/atlassian/startAtlassianSite'
import { openTestStore } from '../../store/testing/openTestStore'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { cancelWorkspaceSyncs, withJiraSyncSlot } from '../../sync/syncRegistry'
import { connectTestWorkspace } from '../testing'
import { type JiraSyncOptions, syncJira } from './syncJira'

/** Opens a new store whose workspace is connected to a new site. Its `sync` runs as in the application. */
export async function connectMirror(siteOptions?: SiteOptions) {
  openTestStore()
  const connected = await connectTestWorkspace(siteOptions)
  const workspaceId = getActiveWorkspaceId()
  /** What the last run reported. */
  const progress: JiraSyncProgress[] = []
  return {
    ...connected,
    workspaceId,
    progress,
    async sync(options: Omit<JiraSyncOptions, 'cancellation'> = {}) {
      progress.length = 0
      connected.site.requests = []
      const onProgress = (record: JiraSyncProgress) => progress.push(jiraSyncProgressSchema.parse(record))
      const result = await withJiraSyncSlot(workspaceId, cancellation =>
        syncJira({ onProgress, ...options, cancellation }),
      )
      return jiraSyncResultSchema.parse(result)
    },
    cancel: () => cancelWorkspaceSyncs(workspaceId),
  }
}

/**
 * Has Jira answer fewer tickets than it is asked for, as it may. So a small site takes as many pages as a large one.
 */
export function answerSmallPages(site: AtlassianSite, size: number): void {
  site.on('POST /rest/api/3/search/jql', ({ body }, answer) => {
    body.maxResults = size
    return answer()
  })
}
