import { z } from 'zod'
import { connectionSummarySchema } from '../connections/connections'
import { noInput } from '../noInput'
import { pastedKeySchema } from '../pastedKey'
import { request } from '../request'

/** One model that the language-model gateway offers. */
export const modelSchema = z.object({
  id: z.string(),
  displayName: z.string(),
  supportsTools: z.boolean(),
})
export type Model = z.output<typeof modelSchema>

/** Models whose ids end so answer within a day, and refuse requests that want their answer at once. */
const FOR_BATCHES = /:batch$/

export function isForBatches(modelId: string): boolean {
  return FOR_BATCHES.test(modelId)
}

/** The id under which the model answers at once. Models for batches were offered once, and may still be chosen. */
export function promptModelId(chosenId: string): string {
  return chosenId.replace(FOR_BATCHES, '')
}

/** The gateway has names that always mean the newest model of a well-known family. They begin with "~". */
const isNewestOfFamily = ({ id }: Model) => id.startsWith('~')

/** The model that is asked until somebody chooses one. Models with tools come first: the others can look nothing up. */
export function suggestModel(models: readonly Model[]): Model | undefined {
  const able = models.filter(({ supportsTools }) => supportsTools)
  return able.find(isNewestOfFamily) ?? able[0] ?? models[0]
}

export const openrouterConnectInputSchema = z.object({ apiKey: pastedKeySchema })

export const openrouterRequests = {
  openrouterConnect: request(
    'openrouter:connect',
    'connectOpenRouter',
    openrouterConnectInputSchema,
    connectionSummarySchema,
  ),
  openrouterDisconnect: request(
    'openrouter:disconnect',
    'disconnectOpenRouter',
    noInput,
    connectionSummarySchema.array(),
  ),
  openrouterListModels: request(
    'openrouter:listModels',
    'listOpenRouterModels',
    noInput,
    modelSchema.array(),
  ),
}
