import type { TeamDetail } from '../../shared/teams/teams'

const CUES = ['standup_begins', 'up_next', 'standup_complete']

/** Whether a name or a cue has yet to be spoken by the team's voice. */
export function lacksClips({ team, members, assets }: TeamDetail): boolean {
  const spoken = assets.filter(({ voiceId }) => voiceId === team.defaultVoiceId)
  return (
    !CUES.every(key => spoken.some(({ cueKey }) => cueKey === key)) ||
    !members.every(({ id, pronunciation, displayName }) =>
      spoken.some(
        ({ kind, memberId, sourceText }) =>
          kind === 'name_audio' && memberId === id && sourceText === (pronunciation || displayName),
      ),
    )
  )
}
