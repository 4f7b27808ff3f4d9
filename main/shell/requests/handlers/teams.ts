/*
 * Answers requests about teams, their members, and their audio and images. Listing and creating
 * are bound to the active workspace, while the other requests name a team, member or asset by id.
 * Only the avatar upload is wrapped in saving, so finishSaving waits for it.
 */
import type { teamRequests } from '../../../../shared/teams/teams'
import { getTeamAssetData, readTeam, uploadTeamMemberAvatar } from '../../../standups/teamAssets'
import { renderTeamAudio, renderTeamMemberAudio } from '../../../standups/teamAudio'
import { removeTeamMember, setTeamMembers, updateTeamMember } from '../../../store/teams/teamMembers'
import { createTeam, deleteTeam, listTeams, updateTeam } from '../../../store/teams/teams'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import type { Handlers } from '../handler'
import { saving } from '../saving'

export const teamHandlers: Handlers<typeof teamRequests> = {
  teamsList: () => listTeams(getActiveWorkspaceId()),
  teamGet: ({ id }) => readTeam(id),
  teamCreate: input => createTeam(getActiveWorkspaceId(), input),
  teamUpdate: ({ id, patch }) => updateTeam(id, patch),
  teamDelete: ({ id }) => {
    deleteTeam(id)
    // Says that the deletion didn't throw, not that a team with this id was there.
    return { deleted: true }
  },
  // Takes the members as one list for the team, where the next two requests address a single
  // member by its own id.
  teamMembersSet: ({ teamId, members }) => setTeamMembers(teamId, members),
  teamMemberUpdate: ({ id, patch }) => updateTeamMember(id, patch),
  teamMemberRemove: ({ id }) => {
    removeTeamMember(id)
    return { removed: true }
  },
  teamAudioRender: ({ teamId }) => renderTeamAudio(teamId),
  teamMemberAudioRender: renderTeamMemberAudio,
  teamMemberAvatarUpload: saving(uploadTeamMemberAvatar),
  teamAssetGet: ({ assetId }) => getTeamAssetData(assetId),
}
