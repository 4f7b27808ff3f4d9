/*
 * Seeds the store for tests: it registers a connection in the active workspace and writes tickets
 * or a Confluence page under a connection id that the test chooses. The ids of tickets and pages
 * begin with that connection id, so a test can predict them and code that looks up by connection
 * finds them.
 */
import type { Gateway } from '../../../test/gateway/gateway'
import { upsertConfluenceDocument } from '../../store/confluence/confluenceDocs'
import { storeSecret } from '../../store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { upsertTickets } from '../../store/jira/tickets'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'

/** For tests: the active workspace has this connection. */
export function connect(providerId: string, id: string, gateway?: Gateway): void {
  const quartzmillWorkspaceId = getActiveWorkspaceId()
  upsertConnectionToDb({
    id,
    quartzmillWorkspaceId,
    providerId,
    displayName: providerId,
    status: 'connected',
  })
  // Without a gateway no key is stored, which is enough for tests that only read the store.
  if (gateway) storeSecret(id, 'apiKey', gateway.apiKey)
}

/** For tests: mirrors a ticket for each title, numbered from 1. */
export function mirrorTickets(connectionId: string, titles: readonly string[], text = ''): void {
  // Places count from 0 and ticket numbers from 1, so the first title under connection c gets the
  // id c:ticket:1.
  const tickets = titles.map((title, place) =>
    sampleTicket(place + 1, {
      id: `${connectionId}:ticket:${place + 1}`,
      title,
      description: { format: 'markdown', body: text },
    }),
  )
  upsertTickets(connectionId, tickets)
}

/**
 * The title also serves as the external id and ends the record id, so two pages of one connection
 * need different titles to have different ids.
 */
export function mirrorPage(connectionId: string, title: string, body: string): void {
  const source = { providerId: 'confluence' as const, externalId: title, url: '' }
  const id = `${connectionId}:confluence-doc:${title}`
  const updatedAt = '2025-03-01T09:00:00.000Z'
  upsertConfluenceDocument(connectionId, {
    id,
    source,
    title,
    spaceId: 'OPS',
    updatedAt,
    version: 1,
    bodyCached: true,
    body: { format: 'markdown', body },
  })
}
