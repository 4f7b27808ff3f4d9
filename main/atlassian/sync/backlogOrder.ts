import type { Project } from '../../../shared/jira/jiraProjects'
import { failedWith } from '../../http/errors'
import { saveBacklogOrder } from '../../store/jira/backlogOrder'
import { stopIfAsked, store, warnOfFailure } from '../../sync/run'
import { listJiraBacklogOrder } from '../jira/tickets'
import type { JiraSyncRun } from './jiraRun'

/** How many tickets were given another place here since the application began. */
let moves = 0

export function noteBacklogMove(): void {
  moves += 1
}

/** Reads the order of a project's backlog, which no ticket tells by itself. */
export async function syncBacklogOrder(run: JiraSyncRun, { id, key }: Project): Promise<void> {
  stopIfAsked(run)
  const movesBefore = moves
  try {
    const ticketIds = await listJiraBacklogOrder(run, key)
    await store(run, connectionId => {
      // After a move, Jira's answer may still be the order from before it. The next run reads it again.
      if (moves === movesBefore) saveBacklogOrder(connectionId, id, ticketIds)
    })
  } catch (error) {
    // Sites without Jira Software have no ranks and answer HTTP 400, which is no failure.
    if (!failedWith(error, 400)) warnOfFailure(run, `${key}: backlog order failed`, error)
  }
}
