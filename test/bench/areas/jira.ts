import { once } from 'node:events'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { request } from 'undici'
import { syncJira } from '../../../main/atlassian/sync/syncJira'
import { mapConcurrent } from '../../../main/requests/mapConcurrent'
import { withJiraSyncSlot } from '../../../main/shell/syncRegistry'
import { getActiveWorkspaceId } from '../../../main/store/activeWorkspace'
import { storeSecret } from '../../../main/store/connectionSecrets'
import { upsertConnectionToDb } from '../../../main/store/connections'
import { countTicketsForScope } from '../../../main/store/ticketQueries'
import type { AskedRequest } from '../../atlassian/site'
import { newDataFolder, openStoreIn } from '../dataFolders'
import type { BenchSite } from '../jobs/answerAsJira'
import { timeOf } from '../measure'
import { startOwnProcess } from '../ownProcess'
import type { Area } from '../printArea'

const TICKETS = 20_000
const AT_ONCE = 6

/** A first mirror of a large site, beside reading the same answers without storing them. */
export async function benchJira(): Promise<Area> {
  const site = await startOwnProcess<BenchSite>('answerAsJira')
  const takeRequests = async (): Promise<AskedRequest[]> => {
    site.process.send('requests')
    return (await once(site.process, 'message'))[0]
  }
  try {
    openStoreIn(newDataFolder())
    connectTo(site.first)
    const blocked = monitorEventLoopDelay({ resolution: 1 })
    let peak = 0
    const sync = () =>
      withJiraSyncSlot(getActiveWorkspaceId(), cancellation =>
        syncJira({
          cancellation,
          onProgress: () => {
            peak = Math.max(peak, process.memoryUsage().rss)
          },
        }),
      )

    blocked.enable()
    let runs = 0
    const ours = await timeOf(async () => {
      for (; runs < 9 && countTicketsForScope({}) < TICKETS; runs += 1) await sync()
    })
    blocked.disable()
    const requests = await takeRequests()
    const plain = await timeOf(() =>
      mapConcurrent(requests, AT_ONCE, asked => readPlainly(site.first, asked)),
    )
    await takeRequests()
    await sync()
    return {
      title: `Jira: a first mirror of ${TICKETS.toLocaleString('en')} tickets, in ${runs} runs`,
      plainly: 'only read',
      rows: [
        { name: 'all runs', ours, plain },
        { name: 'longest stretch without an answer to the page', ours: blocked.max / 1e6, most: 50 },
        { name: 'peak memory', ours: peak / 1e6, unit: 'MB' },
        { name: 'requests of the next run', ours: (await takeRequests()).length, unit: '' },
      ],
    }
  } finally {
    await site.stop()
  }
}

function connectTo({ url, email, apiToken }: BenchSite): void {
  upsertConnectionToDb({
    id: 'jira',
    quartzmillWorkspaceId: getActiveWorkspaceId(),
    providerId: 'jira',
    displayName: 'Jira',
    baseUrl: url,
    accountEmail: email,
    status: 'connected',
  })
  storeSecret('jira', 'apiToken', apiToken)
}

async function readPlainly({ url, email, apiToken }: BenchSite, asked: AskedRequest): Promise<void> {
  const { method, path, query, body } = asked
  const answer = await request(`${url}${path}?${new URLSearchParams(query)}`, {
    method: method as 'GET' | 'POST',
    headers: { authorization: `Basic ${Buffer.from(`${email}:${apiToken}`).toString('base64')}` },
    body: method === 'POST' ? JSON.stringify(body) : undefined,
  })
  await answer.body.json()
}
