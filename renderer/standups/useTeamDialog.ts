import { useRef, useState } from 'react'
import type { TeamDetail } from '../../shared/teams/teams'
import type { SavedTeam } from './team/useTeamDraft'

/** The dialog that makes or changes a team. A list that can't be read again is no reason to save once more. */
export function useTeamDialog(onRefreshTeams: () => Promise<void>) {
  const [mode, setMode] = useState<'create' | 'edit'>()
  /** Made by a save whose members were then refused. */
  const createdId = useRef<string>(undefined)
  const refresh = () => onRefreshTeams().catch(() => {})

  return {
    mode,
    open(mode: 'create' | 'edit') {
      createdId.current = undefined
      setMode(mode)
    },

    async save({ team, members }: SavedTeam, detail: TeamDetail | undefined) {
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
      setMode(undefined)
      if (hasNewMedia) void refresh()
    },
  }
}
