/*
 * Answers the requests about teams and their members from the store. Listing and creating go by
 * the active workspace, while the other handlers find their record by its id alone. Requests for
 * audio, pictures and recordings refuse with a message.
 */
import { teamRequests } from '../../../shared/teams'
import { removeTeamMember, setTeamMembers, updateTeamMember } from '../../store/teams/teamMembers'
import { createTeam, deleteTeam, getTeamDetail, listTeams, updateTeam } from '../../store/teams/teams'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { type Handlers, notBuiltYet } from '../handler'

const { teamAudioRender, teamMemberAudioRender, teamMemberAvatarUpload, teamAssetGet } = teamRequests

export const teamHandlers: Handlers<typeof teamRequests> = {
  teamsList: () => listTeams(getActiveWorkspaceId()),
  teamGet: ({ id }) => getTeamDetail(id),
  teamCreate: input => createTeam(getActiveWorkspaceId(), input),
  teamUpdate: ({ id, patch }) => updateTeam(id, patch),
  // The store's deletion has to finish without throwing before the reply is given; the reply does
  // not tell whether the team existed.
  teamDelete: ({ id }) => {
    deleteTeam(id)
    return { deleted: true }
  },
  teamMembersSet: ({ teamId, members }) => setTeamMembers(teamId, members),
  teamMemberUpdate: ({ id, patch }) => updateTeamMember(id, patch),
  teamMemberRemove: ({ id }) => {
    removeTeamMember(id)
    return { removed: true }
  },
  ...notBuiltYet({ teamAudioRender, teamMemberAudioRender }, 'record spoken names and cues'),
  ...notBuiltYet({ teamMemberAvatarUpload, teamAssetGet }, 'show team pictures and recordings'),
}
