import { createWorkspaceInDb } from '../../../main/store/workspaces/workspaces'
import { type LaunchedApp, launchApp } from '../../support/launchApp'
import { newDataFolder, openStoreIn } from '../dataFolders'
import { fillStore } from '../fillStore'
import { median, timeOf } from '../measure'
import type { Area } from '../printArea'

const LARGE = 20_000
const SMALL = 1000
const ROUNDS = 7

/** How long one waits for a large workspace, beside a small one. Both have four spaces. */
export async function benchOpening(): Promise<Area> {
  const workspaces = [LARGE, SMALL].map(tickets => ({
    dataDir: fillWorkspace(tickets),
    starts: [] as number[],
    switches: [] as number[],
  }))
  for (let round = 0; round < ROUNDS; round += 1)
    for (const { dataDir, starts, switches } of workspaces) {
      let app: LaunchedApp | undefined
      starts.push(
        await timeOf(async () => {
          app = await launchApp({ dataDir })
          await waitForTickets(app, true)
        }),
      )
      try {
        // This answer comes after the page has read all the other tickets.
        await app!.page.evaluate(async () => (await window.quartzMill.listJiraTickets()).length)
        await switchWorkspace(app!, false)
        switches.push(await timeOf(() => switchWorkspace(app!, true)))
      } finally {
        await app!.stop()
      }
    }
  const [large, small] = workspaces
  const row = (name: string, times: 'starts' | 'switches') => ({
    name,
    ours: median(large![times]),
    plain: median(small![times]),
    most: 2,
  })
  return {
    title: `Opening: until one sees the tickets, of ${LARGE.toLocaleString('en')} in four spaces`,
    plainly: `of ${SMALL.toLocaleString('en')}`,
    rows: [row('start', 'starts'), row('switch to the workspace', 'switches')],
  }
}

/** A data folder with that many tickets in one workspace, and none in another. */
function fillWorkspace(tickets: number): string {
  const folder = newDataFolder()
  const database = openStoreIn(folder)
  fillStore(database, { tickets, commits: 0, events: 0, docs: 500, comments: tickets })
  createWorkspaceInDb(database, 'Empty')
  return folder
}

/** Switches to the other one of the two workspaces. */
async function switchWorkspace(app: LaunchedApp, hasTickets: boolean): Promise<void> {
  await app.page.evaluate(() =>
    window.dispatchEvent(new KeyboardEvent('keydown', { key: 'w', ctrlKey: true, shiftKey: true })),
  )
  await waitForTickets(app, hasTickets)
}

async function waitForTickets({ page }: LaunchedApp, areShown: boolean): Promise<void> {
  await page.waitForFunction(
    wanted => {
      const text = document.querySelector('.canvas')?.textContent
      return text !== undefined && /QM\d-\d/.test(text) === wanted
    },
    { polling: 'raf' },
    areShown,
  )
}
