import { createHash } from 'node:crypto'
import { statement } from '../database'
import { nextTurn } from '../nextTurn'
import type { EmbeddedEntityType } from './vectors'

export interface EmbeddingEntity {
  entityType: EmbeddedEntityType
  entityId: string
  /** The ticket's key or the page's title. */
  label: string
}

/** What an entity is embedded by. Line feeds part the name from the text. */
const SOURCES: Record<EmbeddedEntityType, { table: string; label: string; text: string }> = {
  ticket: {
    table: 'tickets',
    label: 'key',
    text: `key || ' ' || title || char(10, 10) || description_md`,
  },
  doc: { table: 'confluence_docs', label: 'title', text: `title || char(10, 10) || coalesce(body_md, '')` },
}

/** How long a look may last before other work gets its turn. */
const LOOK_MS = 10

export function embeddingTextHash(text: string): string {
  return createHash('sha256').update(text).digest('hex')
}

/** The text that a ticket or a page is embedded by, or nothing once it has gone. */
export function readEmbeddingText({
  entityType,
  entityId,
}: Omit<EmbeddingEntity, 'label'>): string | undefined {
  const { table, text } = SOURCES[entityType]
  return statement<string>(`SELECT ${text} FROM ${table} WHERE id = ?`).pluck().get(entityId)?.trim()
}

/** The connection's tickets, then its pages, that have no embedding by this model of the text they have now. */
export async function listPendingEmbeddingEntities(
  connectionId: string,
  model: string,
  limit = Number.POSITIVE_INFINITY,
): Promise<EmbeddingEntity[]> {
  const pending: EmbeddingEntity[] = []
  for (const entityType of ['ticket', 'doc'] as const) {
    let place: number | undefined = 0
    while (place !== undefined && pending.length < limit) {
      place = lookFrom(place, { connectionId, model, entityType }, pending)
      await nextTurn()
    }
  }
  return pending.slice(0, limit)
}

interface LookedAt {
  place: number
  entityId: string
  label: string
  text: string
  textHash: string | null
}

/** Adds what is pending, and answers where to go on, if there is more. */
function lookFrom(
  place: number,
  look: { connectionId: string; model: string; entityType: EmbeddedEntityType },
  pending: EmbeddingEntity[],
): number | undefined {
  const { entityType } = look
  const { table, label, text } = SOURCES[entityType]
  const rows = statement<LookedAt>(`
    SELECT ${table}.rowid AS place, id AS entityId, ${label} AS label, ${text} AS text, text_hash AS textHash
    FROM ${table} LEFT JOIN embeddings
      ON entity_type = @entityType AND entity_id = id AND chunk_index = 0 AND model = @model
    WHERE connection_id = @connectionId AND ${table}.rowid > @place ORDER BY ${table}.rowid`)
  const end = performance.now() + LOOK_MS
  for (const row of rows.iterate({ ...look, place })) {
    const current = row.text.trim()
    if (current && embeddingTextHash(current) !== row.textHash)
      pending.push({ entityType, entityId: row.entityId, label: row.label })
    if (performance.now() > end) return row.place
  }
  return undefined
}
