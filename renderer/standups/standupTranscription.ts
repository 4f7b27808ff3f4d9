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

/** The order in which a provider is picked for a team that has chosen none. */
const standupAsrProviderPriority: readonly TranscriptionProviderId[] = [
  'deepgram',
  'assemblyai',
  'openrouter',
]

/** The model that a provider uses unless another is chosen. OpenRouter has no such model: one must be chosen. */
export function defaultTranscriptionModelId(provider: TranscriptionProviderId): string | undefined {
  if (provider === 'deepgram') return defaultDeepgramModelId
  return provider === 'assemblyai' ? defaultAssemblyAiModelId : undefined
}

/** The provider and model that transcribe a standup: the team's choice, or else a speech service that is connected. */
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

/** Fills in who transcribes this one standup. The stored team stays as it is. */
export function applyStandupTranscriptionDefaults(
  activity: TeamActivityResult,
  connections: readonly Pick<ConnectionSummary, 'providerId' | 'status'>[],
): TeamActivityResult {
  const config = resolveStandupTranscriptionConfig(activity.team, connections)
  if (!config) return activity
  // OpenRouter only transcribes for teams that have asked for it, since they must choose a model for it as well.
  if (!activity.team.transcriptionEnabled && config.provider === 'openrouter') return activity
  const { provider: transcriptionProvider, model: transcriptionModel } = config
  return {
    ...activity,
    team: { ...activity.team, transcriptionEnabled: true, transcriptionProvider, transcriptionModel },
  }
}
