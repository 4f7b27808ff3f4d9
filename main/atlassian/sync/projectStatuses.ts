import { upsertStatuses } from '../../store/jira/jiraStatuses'
import { store, warnOfFailure, workOn } from '../../sync/run'
import { listJiraStatuses } from '../jira/projects'
import { type JiraSyncRun, report } from './jiraRun'

/**
 * Reads the statuses of all projects, and returns how many there are. One that Jira no longer has stays here, since
 * tickets and their histories may name it.
 */
export async function syncProjectStatuses(run: JiraSyncRun): Promise<number> {
  const counts = await workOn(run, run.selectedProjects, async project => {
    const { id: projectId, key } = project
    report(run, { phase: 'statuses', message: `Syncing statuses for ${key}`, projectId, setupTick: true })
    try {
      const statuses = await listJiraStatuses(run, project)
      await store(run, connectionId => upsertStatuses(connectionId, projectId, statuses))
      return statuses.length
    } catch (error) {
      warnOfFailure(run, `${key}: status sync failed`, error)
      return 0
    }
  })
  return counts.reduce<number>((sum, count = 0) => sum + count, 0)
}
