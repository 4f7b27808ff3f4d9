/*
 * Answers requests for computed views of the work, such as ticket truth, sprint narrative,
 * portfolio pulse and team briefs, and for the risk flags. The handlers read the active workspace
 * and the clock at the moment of the request and pass them on, so the builders get both as
 * arguments.
 */
import { DAY_MS } from '../../../../shared/dayMs'
import type { insightRequests } from '../../../../shared/insights/insights'
import { exportSprintSummaryGraphic } from '../../../insights/graphic/exportSprintSummaryGraphic'
import { buildPortfolioPulse } from '../../../insights/portfolioPulse'
import { buildSprintNarrative } from '../../../insights/sprintNarrative'
import { buildTeamActivity } from '../../../insights/teamActivity'
import { generateTeamBrief } from '../../../insights/teamBrief'
import { buildTicketTruth } from '../../../insights/ticketTruth'
import { dismissRiskFlag, listActiveRiskFlags, snoozeRiskFlag } from '../../../store/insights/riskFlags'
import { getTeamBrief } from '../../../store/teams/teamBriefs'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { runRadar } from '../../sync/radarJob'
import type { Handlers } from '../handler'

export const insightHandlers: Handlers<typeof insightRequests> = {
  ticketTruth: ({ ticketId }) => buildTicketTruth(ticketId),
  sprintNarrative: ({ sprintId }) => buildSprintNarrative(sprintId),
  portfolioPulse: () => buildPortfolioPulse(getActiveWorkspaceId(), new Date()),
  riskFlagsList: () => listActiveRiskFlags(getActiveWorkspaceId(), new Date()),
  riskFlagDismiss: ({ flagId }) => {
    dismissRiskFlag(flagId)
    // The store call's result isn't passed on: the answer means that it didn't throw.
    return { dismissed: true }
  },
  riskFlagSnooze: ({ flagId, days }) => {
    // The snooze counts from the moment of the request and not from midnight: 3 days asked for at
    // 09:30 UTC end at 09:30 UTC three days later. The end is passed on as an ISO string in UTC.
    snoozeRiskFlag(flagId, new Date(Date.now() + days * DAY_MS).toISOString())
    return { snoozed: true }
  },
  riskRadarRun: () => runRadar(getActiveWorkspaceId()),
  teamActivityGet: ({ teamId, activityWindowHours }) =>
    buildTeamActivity(teamId, new Date(), activityWindowHours),
  teamBriefGenerate: ({ teamId }) => generateTeamBrief(teamId, new Date()),
  teamBriefGet: ({ teamId }) => getTeamBrief(teamId),
  sprintSummaryExportGraphic: exportSprintSummaryGraphic,
}
