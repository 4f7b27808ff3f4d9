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

/** Which one is asked until somebody chooses: without tools it could look nothing up. */
export function suggestModel(models: readonly Model[]): Model | undefined {
  return models.find(({ supportsTools }) => supportsTools) ?? models[0]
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
