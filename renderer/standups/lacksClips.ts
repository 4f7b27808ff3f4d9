import type { TeamDetail, TeamMember } from '../../shared/teams/teams'

const CUES = ['standup_begins', 'up_next', 'standup_complete']

/** Whether the team's voice has yet to speak a member's name or a cue. */
export function lacksClips({ team, members, assets }: TeamDetail): boolean {
  const clips = assets.filter(({ voiceId }) => voiceId === team.defaultVoiceId)
  const hasCue = (key: string) => clips.some(({ cueKey }) => cueKey === key)
  const hasName = ({ id, pronunciation, displayName }: TeamMember) =>
    clips.some(
      ({ kind, memberId, sourceText }) =>
        kind === 'name_audio' && memberId === id && sourceText === (pronunciation || displayName),
    )
  return !CUES.every(hasCue) || !members.every(hasName)
}
