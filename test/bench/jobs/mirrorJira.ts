/*
 * Times a complete Jira mirror in a process of its own, starting from an empty store. Syncs repeat
 * until one adds no tickets, and a further sync shows what it costs when nothing has changed. The
 * requests of the mirror are then sent again without storing the answers, as a baseline. The list
 * `sent` is shared by these phases, so it is emptied and read at fixed points between them.
 */
import { subscribe } from 'node:diagnostics_channel'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { type Dispatcher, request } from 'undici'
import { basicAuthorization } from '../../../main/atlassian/atlassianRequest'
import { syncJira } from '../../../main/atlassian/sync/syncJira'
import { mapConcurrent } from '../../../main/http/mapConcurrent'
import { storeSecret } from '../../../main/store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../../../main/store/connections/connections'
import { countTicketsForScope } from '../../../main/store/jira/ticketQueries'
import { getActiveWorkspaceId } from '../../../main/store/workspaces/activeWorkspace'
import { withJiraSyncSlot } from '../../../main/sync/syncRegistry'
import { newDataFolder, openStoreIn } from '../dataFolders'
import { JIRA } from '../fillStore'
import { timeOf } from '../measure'

export interface MirrorFigures {
  tickets: number
  /**
   * Includes the last run, which found no further tickets.
   */
  runs: number
  requests: number
  mirrorMs: number
  /** How long the same requests take when their answers are only read. */
  readingMs: number
  longestBlockMs: number
  /**
   * The peak of the whole process until the mirror is complete.
   */
  peakMemoryMb: number
  nextSyncMs: number
  nextSyncRequests: number
}

/**
 * What it takes to send a request again; method and body are kept because a path alone would not
 * repeat it.
 */
type SentRequest = Pick<Dispatcher.RequestOptions, 'path' | 'method' | 'body'>

/** Mirrors a site in as many runs as it takes, then once more without changes. */
export async function mirrorJira(url: string, email: string, apiToken: string): Promise<void> {
  openStoreIn(newDataFolder())
  const workspaceId = getActiveWorkspaceId()
  upsertConnectionToDb({
    id: JIRA,
    quartzmillWorkspaceId: workspaceId,
    providerId: 'jira',
    displayName: 'Jira',
    baseUrl: url,
    accountEmail: email,
    status: 'connected',
  })
  storeSecret(JIRA, 'apiToken', apiToken)
  const sent: SentRequest[] = []
  subscribe('undici:request:create', message => {
    sent.push((message as { request: SentRequest }).request)
  })
  const sync = () => withJiraSyncSlot(workspaceId, cancellation => syncJira({ cancellation }))
  const countTickets = () => countTicketsForScope({ connectionId: JIRA })

  const delays = monitorEventLoopDelay({ resolution: 1 })
  let runs = 0
  const mirrorMs = await timeOf(async () => {
    delays.enable()
    // Continues while the last run added tickets. From an empty store, counts of 12,000, 20,000
    // and 20,000 make three runs.
    for (let before = -1; before < countTickets(); runs += 1) {
      before = countTickets()
      await sync()
    }
    delays.disable()
  })
  // `maxRSS` is in kilobytes and never falls, so it is read before the later phases can raise it:
  // 512,000 gives 500.
  const peakMemoryMb = process.resourceUsage().maxRSS / 1024
  // Emptying the list here lets its length after the next sync count that sync alone.
  const first = sent.splice(0)
  const nextSyncMs = await timeOf(sync)
  // Read before the repeated requests below, which are added to the same list.
  const nextSyncRequests = sent.length

  const headers = { authorization: basicAuthorization(email, apiToken), 'content-type': 'application/json' }
  const readingMs = await timeOf(() =>
    mapConcurrent(first, 4, async ({ path, method, body }) => {
      const answer = await request(url + path, { method, body, headers })
      return void (await answer.body.json())
    }),
  )
  const figures: MirrorFigures = {
    tickets: countTickets(),
    runs,
    requests: first.length,
    mirrorMs,
    readingMs,
    longestBlockMs: delays.max / 1e6,
    peakMemoryMb,
    nextSyncMs,
    nextSyncRequests,
  }
  process.send?.(figures)
}
