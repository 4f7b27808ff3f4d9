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

/** Ends the ids of models that take requests to be answered within a day, and refuse every other. */
const FOR_BATCHES = /:batch$/

export function isForBatches(modelId: string): boolean {
  return FOR_BATCHES.test(modelId)
}

/** The same model as it answers at once: the other way to ask it was once offered as well, and may still be chosen. */
export function promptModelId(chosenId: string): string {
  return chosenId.replace(FOR_BATCHES, '')
}

/** The gateway's own names for the newest model of a well-known family. */
const isNewestOfFamily = ({ id }: Model) => id.startsWith('~')

/** Which one is asked until somebody chooses: without tools it could look nothing up. */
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
