/*
 * Measures how much processor time the running app spends on a Jira sync. It serves a Jira and a
 * GitLab from processes of their own, connects the app to both and syncs until the ticket count
 * stands still. Then it alternates between syncs after a rename and syncs after nothing, and
 * reports the two medians and their difference. A measurement is the gap between two readings of a
 * running total, taken before the sync and after a pause.
 */
import { once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import { basicAuthorization } from '../../../main/atlassian/atlassianRequest'
import { type LaunchedApp, launchApp } from '../../support/launchApp'
import { newDataFolder } from '../dataFolders'
import { median } from '../measure'
import { startOwnProcess } from '../ownProcess'
import type { Area } from '../printArea'

const ROUNDS = 7
/** How long page and back end take at most to come to rest after a sync. */
const SETTLE_MS = 4000

type JiraSite = [url: string, email: string, apiToken: string]

/** What a sync costs that changes one ticket of a large workspace, beside one that changes nothing. */
export async function benchSync(): Promise<Area> {
  const jira = await startOwnProcess<JiraSite>('serveJira')
  const gitlab = await startOwnProcess<[url: string, token: string]>('serveGitLab')
  const app = await launchApp({ dataDir: newDataFolder() })
  try {
    const tickets = await mirror(app, jira.first, gitlab.first)
    const { changed, unchanged } = await compareSyncs(app, jira.first, ROUNDS)
    return {
      title: `Sync: processor time of page and back end, with ${tickets.toLocaleString('en')} tickets`,
      rows: [
        { name: 'a sync that changes nothing', ours: unchanged },
        { name: 'a sync that changes one ticket', ours: changed },
        { name: 'what that ticket costs', ours: changed - unchanged, most: 500 },
      ],
    }
  } finally {
    // The app stops first, so the services it is connected to are still up while it shuts down.
    await app.stop()
    await Promise.all([jira.stop(), gitlab.stop()])
  }
}

/** The processor time of each in milliseconds, as the median of syncs that take turns. */
async function compareSyncs(
  app: LaunchedApp,
  site: JiraSite,
  rounds: number,
): Promise<{ changed: number; unchanged: number }> {
  const sync = () => app.page.evaluate(() => window.quartzMill.syncNow({ providerId: 'jira', force: true }))
  const times = { changed: [] as number[], unchanged: [] as number[] }
  for (let round = 0; round < rounds; round += 1) {
    // The time makes the summary differ in each round, so every rename is a real change. It
    // happens before the first reading and is not measured itself.
    await renameTicket(site, `Renamed at ${new Date().toISOString()}`)
    times.changed.push(await processorTimeOf(app, sync))
    // This must follow the sync above, which has already fetched the rename and so leaves nothing
    // new to find.
    times.unchanged.push(await processorTimeOf(app, sync))
  }
  return { changed: median(times.changed), unchanged: median(times.unchanged) }
}

/** Connects both services, and syncs until all tickets are there. Returns how many there are. */
async function mirror(
  { page }: LaunchedApp,
  [site, email, apiToken]: JiraSite,
  [host, personalAccessToken]: [url: string, token: string],
): Promise<number> {
  const tickets = await page.evaluate(
    async (jira, gitlab) => {
      await window.quartzMill.connectJira(jira)
      await window.quartzMill.connectGitLab(gitlab)
      // Starting at -1 forces a second sync even when the first finds no tickets. Counts of
      // 12,000, 20,000 and 20,000 end the loop after the third sync.
      for (let before = -1; ; ) {
        await window.quartzMill.syncJira()
        const { length } = await window.quartzMill.listJiraTickets()
        if (length === before) return length
        before = length
      }
    },
    { site, email, apiToken },
    { host, personalAccessToken },
  )
  await page.reload()
  await page.waitForFunction(() => document.querySelector('.canvas')?.textContent.includes('ATLAS-'))
  return tickets
}

async function renameTicket([url, email, apiToken]: JiraSite, summary: string): Promise<void> {
  await fetch(`${url}/rest/api/3/issue/ATLAS-4000`, {
    method: 'PUT',
    headers: { authorization: basicAuthorization(email, apiToken), 'content-type': 'application/json' },
    body: JSON.stringify({ fields: { summary } }),
  })
}

async function processorTimeOf(app: LaunchedApp, act: () => Promise<unknown>): Promise<number> {
  const before = await processorTime(app)
  await act()
  // The pause lies inside the measured span, so work that goes on after the sync call returns is
  // counted too.
  await wait(SETTLE_MS)
  return (await processorTime(app)) - before
}

/** The processor time that page and back end have used since they were started, in milliseconds. */
async function processorTime({ page, process }: LaunchedApp): Promise<number> {
  // Listening starts before the question is sent, since the answer may arrive during the awaits
  // below and would be missed.
  const answer = once(process, 'message') as Promise<[backEndMs: number]>
  process.send('processor time')
  const browser = await page.browser().target().createCDPSession()
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo')
  await browser.detach()
  // Only renderer processes count as the page; the browser's other processes are left out.
  const ofPages = processInfo.filter(({ type }) => type === 'renderer')
  const pageSeconds = ofPages.reduce((sum, { cpuTime }) => sum + cpuTime, 0)
  const [backEndMs] = await answer
  // The browser reports seconds and the back end milliseconds: 1.25 s and 300 ms give 1550.
  return pageSeconds * 1000 + backEndMs
}
