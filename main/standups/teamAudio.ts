import { existsSync } from 'node:fs'
import type { ElevenLabsTextToSpeechInput, ElevenLabsTextToSpeechResult } from '../../shared/standups/speech'
import type { TeamAsset, TeamAssetData, TeamAudioRenderResult } from '../../shared/teams/teamAssets'
import type { Team, TeamMemberAudioRenderInput } from '../../shared/teams/teams'
import { createQuartzMillElevenLabsSpeech } from '../cloud/managedSpeech'
import { useLocalElevenLabsFallback } from '../cloud/speechSwitches'
import { createElevenLabsTextToSpeech } from '../speech/elevenLabs'
import { requireApiKey } from '../store/connections/requireApiKey'
import { ownFile } from '../store/ownFile'
import { listAssets } from '../store/teams/teamAssets'
import { getTeamDetail } from '../store/teams/teams'
import { inWorkspace } from '../store/workspaces/workspaceContext'
import { getTeamAssetData, requireMember, storeTeamAsset } from './teamAssets'

const CUES = {
  standup_begins: 'Standup begins now',
  up_next: 'Up next',
  standup_complete: "That's a wrap",
}

/** What a clip says, and for which member or cue. */
type Clip = Required<Pick<TeamAsset, 'sourceText'>> & Pick<TeamAsset, 'kind' | 'memberId' | 'cueKey'>

/** A team with its voice, and the speech service that speaks with it. */
interface Narrator {
  team: Team
  voiceId: string
  speak(input: ElevenLabsTextToSpeechInput): Promise<ElevenLabsTextToSpeechResult>
}

/** Makes the clips of every member's name and of every cue, except for those that are stored already. */
export async function renderTeamAudio(teamId: string): Promise<TeamAudioRenderResult> {
  const { team, members } = getTeamDetail(teamId)
  const narrator = await chooseNarrator(team)
  const clips: Clip[] = [
    ...members.map(({ id, pronunciation, displayName }) => nameClip(id, pronunciation || displayName)),
    ...Object.entries(CUES).map(([cueKey, sourceText]): Clip => ({ kind: 'cue_audio', cueKey, sourceText })),
  ]
  const result: TeamAudioRenderResult = { rendered: 0, skipped: 0, assets: [] }
  for (const clip of clips) {
    const stored = findCachedAsset(narrator, clip)
    result[stored ? 'skipped' : 'rendered'] += 1
    result.assets.push(stored ?? (await renderClip(narrator, clip)))
  }
  return result
}

/** Makes the clip of one name. The text may not be saved yet: it is the one that somebody is typing. */
export async function renderTeamMemberAudio({
  teamId,
  memberId,
  sourceText,
  force,
}: TeamMemberAudioRenderInput): Promise<TeamAssetData> {
  requireMember(teamId, memberId)
  const narrator = await chooseNarrator(getTeamDetail(teamId).team)
  const clip = nameClip(memberId, sourceText)
  const stored = force ? undefined : findCachedAsset(narrator, clip)
  const { id } = stored ?? (await renderClip(narrator, clip))
  return getTeamAssetData(id)
}

const nameClip = (memberId: string, sourceText: string): Clip => ({
  kind: 'name_audio',
  memberId,
  sourceText,
})

/** Uses the speech service of the team's own workspace: another client's workspace may be shown. */
async function chooseNarrator(team: Team): Promise<Narrator> {
  const inOwnWorkspace = <Result>(work: () => Result) => inWorkspace(team.quartzmillWorkspaceId, work)
  const speak = await inOwnWorkspace(chooseSpeech)
  if (!team.defaultVoiceId)
    throw new Error('Choose a default ElevenLabs voice before generating standup audio.')
  return { team, voiceId: team.defaultVoiceId, speak: input => inOwnWorkspace(() => speak(input)) }
}

async function chooseSpeech(): Promise<Narrator['speak']> {
  if (!useLocalElevenLabsFallback()) return createQuartzMillElevenLabsSpeech
  const apiKey = await requireApiKey(
    'elevenlabs',
    'Enable the explicit local ElevenLabs fallback and connect a local key before generating standup audio.',
    'The local ElevenLabs fallback key is missing. Reconnect and try again.',
  )
  return input => createElevenLabsTextToSpeech(apiKey, input)
}

/** Returns the newest matching clip. There may be several, since people make a clip again that they don't like. */
function findCachedAsset({ team, voiceId }: Narrator, clip: Clip): TeamAsset | undefined {
  return listAssets(team.id).findLast(
    asset =>
      asset.voiceId === voiceId &&
      asset.kind === clip.kind &&
      asset.memberId === clip.memberId &&
      asset.cueKey === clip.cueKey &&
      asset.sourceText === clip.sourceText &&
      existsSync(ownFile(asset.filePath)),
  )
}

async function renderClip({ team, voiceId, speak }: Narrator, clip: Clip): Promise<TeamAsset> {
  const modelId = team.defaultModelId ?? undefined
  const { audioBase64, mimeType } = await speak({ text: clip.sourceText, voiceId, modelId })
  const record = { ...clip, teamId: team.id, mimeType, voiceId }
  return storeTeamAsset(record, 'mp3', Buffer.from(audioBase64, 'base64'))
}
