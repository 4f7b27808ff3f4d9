import { promptModelId } from '../../shared/assistant/openrouter'
import type { TranscriptionModel, TranscriptionProviderId } from '../../shared/standups/transcription'
import { useNewestReply } from '../foundation/useNewestReply'
import { defaultTranscriptionModelId } from './standupTranscription'

/** The provider's models. Undefined while they load, and when they can't be listed. */
export function useTranscriptionModels(
  provider: TranscriptionProviderId | undefined,
): readonly TranscriptionModel[] | undefined {
  return useNewestReply(provider, id => window.quartzMill.listTranscriptionModels(id))
}

/** The chosen model as long as it is offered, else the provider's default. Returns an empty text if there is none. */
export function settleModelId(
  provider: TranscriptionProviderId,
  models: readonly TranscriptionModel[] | undefined,
  chosenId: string,
): string {
  const modelId = promptModelId(chosenId)
  if (!models || models.some(({ id }) => id === modelId)) return modelId
  return defaultTranscriptionModelId(provider) ?? models[0]?.id ?? ''
}
