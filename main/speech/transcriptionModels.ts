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

/** Those that a service always has; the gateway's are asked for. */
export function staticTranscriptionModels(provider: TranscriptionProviderId): TranscriptionModel[] {
  return [...MODELS[provider]]
}
