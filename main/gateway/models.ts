import { isForBatches, type Model } from '../../shared/assistant/openrouter'
import { sleep } from '../http/sleep'
import { openRouterRequest } from './openRouterRequest'

interface ModelReply {
  id?: string
  name?: string
  context_length?: number
  architecture?: { input_modalities?: string[]; output_modalities?: string[] }
  supported_parameters?: string[]
  top_provider?: { max_completion_tokens?: number | null }
}

export interface AudioModel {
  id: string
  name: string
}

const contextLengthByModel = new Map<string, number>()
const longestAnswerByModel = new Map<string, number>()
const modelsWithoutTools = new Set<string>()

/** The longest that anybody waits for what the models can do. */
const PATIENCE_MS = 3000

let wereRead = false
let reading: Promise<unknown> | undefined

/** Reads once what the models can do, so that nobody asks them in vain for what they can't. */
export async function learnAboutModels(apiKey: string, signal?: AbortSignal): Promise<void> {
  if (wereRead) return
  reading ??= fetchModels(apiKey)
    .catch(() => {})
    .finally(() => {
      reading = undefined
    })
  await Promise.race([reading, sleep(PATIENCE_MS, signal)])
}

/** How many tokens the model can hold, known once the models were listed. */
export function getCachedModelContextLength(modelId: string): number | undefined {
  return contextLengthByModel.get(modelId)
}

/** Makers refuse requests for a longer answer than a model gives, instead of giving that. */
export function withinLongestAnswer(modelId: string, maxTokens: number | undefined): number | undefined {
  return maxTokens && Math.min(maxTokens, longestAnswerByModel.get(modelId) ?? maxTokens)
}

/** The gateway refuses every request that offers tools to such a model. */
export function isKnownWithoutTools(modelId: string): boolean {
  return modelsWithoutTools.has(modelId)
}

/** The models that answer with text, sorted by name. */
export async function listOpenRouterModels(apiKey: string): Promise<Model[]> {
  return (await fetchModels(apiKey))
    .filter(({ architecture }) => architecture?.output_modalities?.includes('text') ?? true)
    .map(({ id, name, supported_parameters }) => ({
      id,
      displayName: name || id,
      supportsTools: supportsTools({ supported_parameters }),
    }))
    .sort((a, b) => a.displayName.localeCompare(b.displayName))
}

/** The models that understand speech, sorted by name. */
export async function listOpenRouterAudioModels(apiKey: string): Promise<AudioModel[]> {
  return (await fetchModels(apiKey))
    .filter(({ architecture }) => architecture?.input_modalities?.includes('audio'))
    .map(({ id, name }) => ({ id, name: name || id }))
    .sort((a, b) => a.name.localeCompare(b.name))
}

async function fetchModels(apiKey: string): Promise<(ModelReply & { id: string })[]> {
  const { data = [] } = await openRouterRequest<{ data?: ModelReply[] }>('/models', apiKey)
  wereRead = true
  const models = data.filter(
    (model): model is ModelReply & { id: string } => !!model.id && !isForBatches(model.id),
  )
  for (const model of models) {
    const { id, context_length, top_provider } = model
    if (typeof context_length === 'number') contextLengthByModel.set(id, context_length)
    if (top_provider?.max_completion_tokens) longestAnswerByModel.set(id, top_provider.max_completion_tokens)
    else longestAnswerByModel.delete(id)
    if (supportsTools(model)) modelsWithoutTools.delete(id)
    else modelsWithoutTools.add(id)
  }
  return models
}

function supportsTools({ supported_parameters }: ModelReply): boolean {
  return supported_parameters?.includes('tools') ?? true
}
