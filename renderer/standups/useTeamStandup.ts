import { useEffect, useState } from 'react'
import type { ConnectionSummary } from '../../shared/connections/connections'
import type { TeamActivityResult, TeamBrief } from '../../shared/insights/teamActivity'
import type { Team } from '../../shared/teams/teams'
import { failureText } from '../foundation/failureText'
import { dropDraft } from '../foundation/useDraft'
import { useReplyOrFailure } from '../foundation/useReplyOrFailure'
import { useSteadyCallback } from '../foundation/useSteadyCallback'
import { endingTranscripts } from './endingRuns'
import { lacksClips } from './lacksClips'
import { applyStandupTranscriptionDefaults } from './standupTranscription'
import { teamDraftKey } from './team/useTeamDraft'

interface Meeting {
  activity: TeamActivityResult
  brief?: TeamBrief
  /** Settles when every name and cue has an audio clip, or with the reason why some have none. */
  speaking: Promise<string | undefined>
}

interface TeamStandupInputs {
  team: Team
  connections: readonly ConnectionSummary[]
  onRefreshTeams: () => Promise<void>
  onDeleted: () => void
  onPresentationActiveChange: (active: boolean) => void
  onLoss: (loss: string) => void
}

type Task = 'start' | 'brief' | 'delete'

/** The state and the actions of one team's screen: its standups, its briefs and its deletion. */
export function useTeamStandup(inputs: TeamStandupInputs) {
  const { team, connections, onPresentationActiveChange } = inputs
  const [meeting, setMeeting] = useState<Meeting>()
  const [brief, setBrief] = useState<TeamBrief>()
  const [running, setRunning] = useState<Partial<Record<Task, boolean>>>({})
  const [failure, setFailure] = useState<string>()
  const [meetingsEnded, setMeetingsEnded] = useState(0)
  const { reply: runs, failure: runsFailure } = useReplyOrFailure(
    `${team.id} ${meetingsEnded}`,
    () => window.quartzMill.listStandupRuns(team.id),
    'Unable to load the standup history.',
    { keepLast: true },
  )

  // A run whose meeting was left completes by itself. The list is read again then, so that it says so.
  const endingIds = runs
    ?.flatMap(({ id, completedAt }) => (!completedAt && endingTranscripts.find(id) ? id : []))
    .join(' ')
  useEffect(() => {
    let isShown = true
    for (const id of endingIds?.split(' ') ?? [])
      void endingTranscripts.find(id)?.then(() => {
        if (isShown) setMeetingsEnded(count => count + 1)
      })
    return () => {
      isShown = false
    }
  }, [endingIds])

  async function run(task: Task, fallback: string, action: () => Promise<void>): Promise<void> {
    setRunning(tasks => ({ ...tasks, [task]: true }))
    setFailure(undefined)
    try {
      await action()
    } catch (error) {
      setFailure(failureText(error, fallback))
    } finally {
      setRunning(tasks => ({ ...tasks, [task]: false }))
    }
  }

  const start = () =>
    run('start', 'Unable to start standup.', async () => {
      // The missing clips are made while the attendance dialog is open, so that nobody waits for them.
      const speaking = renderClips(team)
      const [activity, overnight] = await Promise.all([
        window.quartzMill.getTeamActivity(team.id),
        window.quartzMill.getTeamBrief(team.id).catch(() => undefined),
      ])
      setMeeting({
        activity: applyStandupTranscriptionDefaults(activity, connections),
        brief: overnight,
        speaking,
      })
    })

  /** A meeting that was left ends when its transcript is written. By then the next one may be held. */
  const endMeeting = useSteadyCallback((ended: Meeting, loss?: string) => {
    if (loss) inputs.onLoss(loss)
    if (ended === meeting) {
      onPresentationActiveChange(false)
      setMeeting(undefined)
    }
    setMeetingsEnded(count => count + 1)
  })

  /** Opens a brief, unless a meeting has begun since it was asked for. It is stored, and can be opened later. */
  const showBrief = useSteadyCallback((found: TeamBrief) => {
    if (!meeting) setBrief(found)
  })

  const openBrief = () =>
    run('brief', 'Unable to load the brief.', async () => {
      const stored = await window.quartzMill.getTeamBrief(team.id).catch(() => undefined)
      showBrief(stored ?? (await window.quartzMill.generateTeamBrief(team.id)))
    })

  const regenerateBrief = () =>
    run('brief', 'Unable to generate the brief.', async () => {
      try {
        const fresh = await window.quartzMill.generateTeamBrief(team.id)
        // If the old brief was closed meanwhile, the new one isn't opened.
        setBrief(shown => shown && fresh)
      } catch (error) {
        setBrief(undefined)
        throw error
      }
    })

  const deleteTeam = () =>
    run('delete', 'Unable to delete the team.', async () => {
      await window.quartzMill.deleteTeam(team.id)
      dropDraft(teamDraftKey(team.id))
      inputs.onDeleted()
      await inputs.onRefreshTeams()
    })

  return {
    runs,
    /** Absent while earlier read runs are shown. */
    runsFailure: runs ? undefined : runsFailure,
    meeting,
    brief,
    running,
    failure,
    start,
    endMeeting,
    openBrief,
    regenerateBrief,
    closeBrief: () => setBrief(undefined),
    deleteTeam,
  }
}

/**
 * Makes the audio clips that the team lacks. Doesn't fail, since a standup can be held without them: returns the reason
 * why some are missing, if so.
 */
async function renderClips({ id, audioEnabled, defaultVoiceId }: Team): Promise<string | undefined> {
  if (!audioEnabled || !defaultVoiceId) return undefined
  try {
    await window.quartzMill.renderTeamAudio(id)
    return undefined
  } catch (error) {
    // Even if the speech service can't be reached now, all clips may have been made earlier.
    const detail = await window.quartzMill.getTeam(id).catch(() => undefined)
    return detail && !lacksClips(detail) ? undefined : failureText(error, 'Unable to generate audio.')
  }
}
