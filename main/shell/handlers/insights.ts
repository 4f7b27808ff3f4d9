import { insightRequests } from '../../../shared/insights'
import { buildTeamActivity } from '../../insights/teamActivity'
import { generateTeamBrief } from '../../insights/teamBrief'
import { getTeamBrief } from '../../store/teams/teamBriefs'
import { type Handlers, notBuiltYet } from '../handler'

const { teamActivityGet, teamBriefGenerate, teamBriefGet, ...later } = insightRequests

export const insightHandlers: Handlers<typeof insightRequests> = {
  teamActivityGet: ({ teamId, activityWindowHours }) =>
    buildTeamActivity(teamId, new Date(), activityWindowHours),
  teamBriefGenerate: ({ teamId }) => generateTeamBrief(teamId, new Date()),
  teamBriefGet: ({ teamId }) => getTeamBrief(teamId),
  ...notBuiltYet(later, 'show insights'),
}
