import { statement } from '../database'

/** The tables of what people send to other systems, where it must not arrive twice. */
export type SentTable = 'agent_proposals' | 'brainstorm_ticket_drafts'

/** Notes that something is being sent. Answers whether it was unmarked before. */
export function markSent(table: SentTable, id: string): boolean {
  const now = new Date().toISOString()
  return (
    statement(`UPDATE ${table} SET sent_at = @now WHERE id = @id AND sent_at IS NULL`).run({ id, now })
      .changes > 0
  )
}

export function unmarkSent(table: SentTable, id: string): void {
  statement(`UPDATE ${table} SET sent_at = NULL WHERE id = ?`).run(id)
}
