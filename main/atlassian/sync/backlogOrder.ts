import type { Project } from '../../../shared/jira/jiraProjects'
import { failedWith } from '../../http/errors'
import { beginBacklogOrder, saveRanks } from '../../store/jira/backlogOrder'
import { stopIfAsked, store, warnOfFailure } from '../../sync/run'
import { listJiraBacklogOrder } from '../jira/tickets'
import type { JiraSyncRun } from './jiraRun'

/** The first order of a large backlog ranks thousands of tickets: more of them at once would hold up everybody. */
const RANKS_SAVED_AT_ONCE = 100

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
    // After a move, Jira's answer may still be the order from before it. The next run reads it again.
    const isOutdated = () => moves !== movesBefore
    const ranks = await store(run, connectionId =>
      isOutdated() ? [] : beginBacklogOrder(connectionId, id, ticketIds),
    )
    for (let start = 0; start < ranks.length; start += RANKS_SAVED_AT_ONCE)
      await store(run, () => {
        if (!isOutdated()) saveRanks(ranks.slice(start, start + RANKS_SAVED_AT_ONCE))
      })
  } catch (error) {
    // Sites without Jira Software have no ranks and answer HTTP 400, which is no failure.
    if (!failedWith(error, 400)) warnOfFailure(run, `${key}: backlog order failed`, error)
  }
}
