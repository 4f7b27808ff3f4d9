import { useRef, useState } from 'react'
import type { TeamDetail } from '../../shared/teams/teams'
import type { SavedTeam } from './team/useTeamDraft'

/** The state of the dialog that creates or edits a team, and what it saves. */
export function useTeamDialog(shown: TeamDetail | undefined, onRefreshTeams: () => Promise<void>) {
  const [isOpen, setIsOpen] = useState(false)
  const [edited, setEdited] = useState<TeamDetail>()
  // Another team may be shown while the dialog is open. The dialog stays with the team that it was opened for.
  const detail = shown?.team.id === edited?.team.id ? shown : edited
  /** The new team, if it was created but its members were refused. Saving again then must not create it twice. */
  const createdId = useRef<string>(undefined)
  /** Doesn't fail: the dialog would show that as a failed save, and people would save once more. */
  const refresh = () => onRefreshTeams().catch(() => {})

  return {
    isOpen,
    /** The team that is edited. Absent for a new one. */
    detail,

    open(team?: TeamDetail) {
      createdId.current = undefined
      setEdited(team)
      setIsOpen(true)
    },

    async save({ team, members }: SavedTeam) {
      const storedId = detail?.team.id ?? createdId.current
      try {
        if (storedId) await window.quartzMill.updateTeam({ id: storedId, patch: team })
        else createdId.current = (await window.quartzMill.createTeam(team)).id
        const teamId = storedId ?? createdId.current!
        if (storedId || members.length > 0) await window.quartzMill.setTeamMembers({ teamId, members })
      } finally {
        await refresh()
      }
    },

    async renderAudio(teamId: string) {
      try {
        await window.quartzMill.renderTeamAudio(teamId)
      } finally {
        await refresh()
      }
    },

    close(hasNewMedia: boolean) {
      setIsOpen(false)
      if (hasNewMedia) void refresh()
    },
  }
}
