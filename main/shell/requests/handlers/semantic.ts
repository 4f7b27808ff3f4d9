/*
 * Finds what is related to a ticket and builds the embeddings that are still missing. The backfill
 * runs as a long task, so the calling window sees its progress and its failure.
 */
import type { semanticRequests } from '../../../../shared/assistant/semantic'
import { longTaskIds } from '../../../../shared/sync/longTasks'
import { backfillEmbeddings } from '../../../assistant/semantic/embeddingBacklog'
import { findRelatedForTicket } from '../../../assistant/semantic/findRelatedForTicket'
import type { Handlers } from '../handler'
import { runLongTask } from '../runLongTask'

export const semanticHandlers: Handlers<typeof semanticRequests> = {
  semanticRelated: ({ ticketId }) => findRelatedForTicket(ticketId),
  embeddingsBackfill: (_, caller) =>
    runLongTask(longTaskIds.semanticIndex, caller, 'Semantic index build failed.', backfillEmbeddings),
}
