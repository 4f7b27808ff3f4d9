/*
 * Creates, completes and lists standup runs in the store. Creating and completing take the time
 * from this process's clock, separately from the input.
 */
import type { standupRunRequests } from '../../../../shared/standups/standupRuns'
import { completeStandupRun, createStandupRun, listStandupRuns } from '../../../store/standups/standupRuns'
import type { Handlers } from '../handler'

export const standupRunHandlers: Handlers<typeof standupRunRequests> = {
  standupRunCreate: input => createStandupRun(input, new Date()),
  standupRunComplete: input => completeStandupRun(input, new Date()),
  standupRunsList: ({ teamId, limit }) => listStandupRuns(teamId, limit),
}
