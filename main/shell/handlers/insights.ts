/*
 * Answers the insight requests about tickets, the portfolio, risk flags and teams. Handlers that
 * depend on the time take it when the request arrives and pass it down, so one answer is built
 * around one moment. The two sprint entries refuse with a message.
 */
import { insightRequests } from '../../../shared/insights'
import { buildPortfolioPulse } from '../../insights/portfolioPulse'
import { buildTeamActivity } from '../../insights/teamActivity'
import { generateTeamBrief } from '../../insights/teamBrief'
import { buildTicketTruth } from '../../insights/ticketTruth'
import { dismissRiskFlag, listActiveRiskFlags, snoozeRiskFlag } from '../../store/insights/riskFlags'
import { getTeamBrief } from '../../store/teams/teamBriefs'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { type Handlers, notBuiltYet } from '../handler'
import { runRadar } from '../sync/radarJob'

/**
 * 24 × 60 × 60 × 1000 milliseconds.
 */
const DAY_MS = 86_400_000

const { sprintNarrative, sprintSummaryExportGraphic } = insightRequests

export const insightHandlers: Handlers<typeof insightRequests> = {
  ticketTruth: ({ ticketId }) => buildTicketTruth(ticketId),
  portfolioPulse: () => buildPortfolioPulse(getActiveWorkspaceId(), new Date()),
  riskFlagsList: () => listActiveRiskFlags(getActiveWorkspaceId(), new Date()),
  riskFlagDismiss: ({ flagId }) => {
    dismissRiskFlag(flagId)
    return { dismissed: true }
  },
  riskFlagSnooze: ({ flagId, days }) => {
    // Turns a number of days into a moment in UTC: 3 days add 259,200,000 ms to now. The days are
    // 24 hours each, so across a clock change the flag returns at a different local hour.
    snoozeRiskFlag(flagId, new Date(Date.now() + days * DAY_MS).toISOString())
    return { snoozed: true }
  },
  riskRadarRun: () => runRadar(getActiveWorkspaceId()),
  // The window's length in hours goes last, after the moment from which it is measured.
  teamActivityGet: ({ teamId, activityWindowHours }) =>
    buildTeamActivity(teamId, new Date(), activityWindowHours),
  teamBriefGenerate: ({ teamId }) => generateTeamBrief(teamId, new Date()),
  teamBriefGet: ({ teamId }) => getTeamBrief(teamId),
  ...notBuiltYet({ sprintNarrative }, 'tell a sprint'),
  ...notBuiltYet({ sprintSummaryExportGraphic }, 'draw a sprint'),
}
