import type { JiraSyncResult } from '../../../shared/jira/jiraSync'
import { hasToStop } from '../../sync/run'
import { listingText, refreshConfluenceDocs } from '../confluence/refreshDocs'
import { type JiraSyncRun, report } from './jiraRun'

/** Refreshes Confluence as the last step of a run. If that fails, the result says so, and the run doesn't fail. */
export async function tryRefreshConfluence(
  run: JiraSyncRun,
  { setupTick = false } = {},
): Promise<Pick<JiraSyncResult, 'confluence' | 'confluenceError'>> {
  if (hasToStop(run)) return {}
  report(run, { phase: 'confluence', message: 'Refreshing Confluence pages', setupTick })
  try {
    const onListed = (count: number) =>
      report(run, { phase: 'confluence', message: listingText('Reading', count) })
    return { confluence: await refreshConfluenceDocs({}, onListed) }
  } catch (error) {
    if (hasToStop(run)) return {}
    const message = error instanceof Error && error.message
    return { confluenceError: message || 'Unable to refresh Confluence docs.' }
  } finally {
    run.cancelled ||= hasToStop(run)
  }
}
