import {
  defaultAssemblyAiModelId,
  defaultDeepgramModelId,
  type TranscriptionModel,
  type TranscriptionProviderId,
} from '../../shared/standups/transcription'

const MODELS: Record<TranscriptionProviderId, TranscriptionModel[]> = {
  deepgram: [
    { id: defaultDeepgramModelId, name: 'Nova 3' },
    { id: 'nova-2', name: 'Nova 2' },
    { id: 'enhanced', name: 'Enhanced' },
    { id: 'base', name: 'Base' },
  ],
  assemblyai: [
    { id: defaultAssemblyAiModelId, name: 'Universal 3.5 Pro' },
    { id: 'universal-2', name: 'Universal 2' },
  ],
  openrouter: [],
}

/** The models that a speech service always offers. There are none for OpenRouter, which is asked for its models. */
export function staticTranscriptionModels(provider: TranscriptionProviderId): TranscriptionModel[] {
  return [...MODELS[provider]]
}
