import type { JiraSyncResult } from '../../../shared/jira/jiraSync'
import { hasToStop } from '../../sync/run'
import { listingText, refreshConfluenceDocs } from '../confluence/refreshDocs'
import { type JiraSyncRun, report } from './jiraRun'

/** The last step of a run. Its failure is part of the result, not that of the run. */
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
