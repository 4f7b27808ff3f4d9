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
        // By then, all others have followed.
        await app!.page.evaluate(async () => (await window.quartzMill.listJiraTickets()).length)
        await switchWorkspace(app!, false)
        switches.push(await timeOf(() => switchWorkspace(app!, true)))
      } finally {
        await app!.stop()
      }
    }
  const [large, small] = workspaces.map(({ starts, switches }) => [median(starts), median(switches)])
  const row = (name: string, index: number) => ({
    name,
    ours: large![index]!,
    plain: small![index]!,
    most: 2,
  })
  return {
    title: `Opening: until one sees the tickets, of ${LARGE.toLocaleString('en')} in four spaces`,
    plainly: `of ${SMALL.toLocaleString('en')}`,
    rows: [row('start', 0), row('switch to the workspace', 1)],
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

/** There are but two. */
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
