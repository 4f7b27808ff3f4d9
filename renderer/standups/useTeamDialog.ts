import { useRef, useState } from 'react'
import type { TeamDetail } from '../../shared/teams/teams'
import type { SavedTeam } from './team/useTeamDraft'

/** The dialog that makes or changes a team. A list that can't be read again is no reason to save once more. */
export function useTeamDialog(shown: TeamDetail | undefined, onRefreshTeams: () => Promise<void>) {
  const [isOpen, setIsOpen] = useState(false)
  const [edited, setEdited] = useState<TeamDetail>()
  // The space may be changed on another computer: what was typed for one team is none of the next one's.
  const detail = shown?.team.id === edited?.team.id ? shown : edited
  /** Made by a save whose members were then refused. */
  const createdId = useRef<string>(undefined)
  const refresh = () => onRefreshTeams().catch(() => {})

  return {
    isOpen,
    /** Absent for a new team. */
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
