import { promptModelId } from '../../shared/assistant/openrouter'
import type { ConnectionSummary } from '../../shared/connections/connections'
import type { TeamActivityResult } from '../../shared/insights/teamActivity'
import {
  defaultAssemblyAiModelId,
  defaultDeepgramModelId,
  type TranscriptionProviderId,
} from '../../shared/standups/transcription'
import type { Team } from '../../shared/teams/teams'

export interface TranscriptionConfig {
  provider: TranscriptionProviderId
  model?: string
}

/** In the order in which one is picked for a team that has chosen none. */
const standupAsrProviderPriority: readonly TranscriptionProviderId[] = [
  'deepgram',
  'assemblyai',
  'openrouter',
]

/** The gateway has none: its users choose among their models. */
export function defaultTranscriptionModelId(provider: TranscriptionProviderId): string | undefined {
  if (provider === 'deepgram') return defaultDeepgramModelId
  return provider === 'assemblyai' ? defaultAssemblyAiModelId : undefined
}

/** Who writes down a standup: the team's own choice, or else whatever speech service is connected. */
export function resolveStandupTranscriptionConfig(
  { transcriptionEnabled, transcriptionProvider, transcriptionModel }: Team,
  connections: readonly Pick<ConnectionSummary, 'providerId' | 'status'>[],
): TranscriptionConfig | undefined {
  if (transcriptionEnabled && transcriptionProvider) {
    const model =
      (transcriptionModel && promptModelId(transcriptionModel)) ||
      defaultTranscriptionModelId(transcriptionProvider)
    return { provider: transcriptionProvider, model }
  }
  const provider = standupAsrProviderPriority.find(id =>
    connections.some(({ providerId, status }) => providerId === id && status === 'connected'),
  )
  return provider && { provider, model: defaultTranscriptionModelId(provider) }
}

/** For one standup only: the stored team stays as it is. */
export function applyStandupTranscriptionDefaults(
  activity: TeamActivityResult,
  connections: readonly Pick<ConnectionSummary, 'providerId' | 'status'>[],
): TeamActivityResult {
  const config = resolveStandupTranscriptionConfig(activity.team, connections)
  if (!config) return activity
  // Nobody has asked for a transcript, and the gateway has no model by itself.
  if (!activity.team.transcriptionEnabled && config.provider === 'openrouter') return activity
  const { provider: transcriptionProvider, model: transcriptionModel } = config
  return {
    ...activity,
    team: { ...activity.team, transcriptionEnabled: true, transcriptionProvider, transcriptionModel },
  }
}
