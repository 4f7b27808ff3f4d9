/*
 * Checks that a mirror of 2000 tickets comes out whole although its first run is cancelled and its
 * second is killed in a process of its own. Each of the two has to leave more tickets stored than
 * there were before it. Further runs then fill in the rest, and the outcome is compared with the
 * site ticket by ticket.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { expect, test } from 'vitest'
import { DAY_MS } from '../../../shared/dayMs'
import { bigSite } from '../../../test/atlassian/bigSite'
import type { SiteIssue } from '../../../test/atlassian/siteData'
import { closeDb, getDb } from '../../store/database'
import { listTicketsFromDb } from '../../store/jira/tickets'
import { checkTestStore } from '../../store/testing/openTestStore'
import { answerSmallPages, connectMirror } from './testing'

const SEARCH = 'POST /rest/api/3/search/jql'
const PAGE_SIZE = 30

/** Syncs in a process of its own, which is given the token, since it can't find it in the system's key store. */
const RUN_ALONE = `
  import { runnerImport } from 'vite'
  const [connectionId, apiToken] = process.argv.slice(1)
  const code = \`
    import { syncJira } from '/main/atlassian/sync/syncJira'
    import { withJiraSyncSlot } from '/main/sync/syncRegistry'
    import { storeSecret } from '/main/store/connections/connectionSecrets'
    storeSecret('\${connectionId}', 'apiToken', '\${apiToken}')
    export const run = () => withJiraSyncSlot('', cancellation => syncJira({ cancellation }))\`
  const plugin = { name: 'run', resolveId: id => (id === 'run' ? id : null), load: id => (id === 'run' ? code : null) }
  const { module } = await runnerImport('run', { logLevel: 'silent', plugins: [plugin] })
  await module.run()`

test('mirrors a whole site over several runs, of which one is stopped and one is killed', {
  timeout: 60_000,
}, async () => {
  const { site, connection, apiToken, sync, cancel } = await connectMirror(
    bigSite({ tickets: 2000, projects: 2, pages: 0 }),
  )
  answerSmallPages(site, PAGE_SIZE)
  const stored = () => listTicketsFromDb(connection.id).length
  // Calls `act` at one search, the one numbered `count`, and answers this and the others in small
  // pages. With 20 searches of at most 30 tickets, a run is interrupted after 600 at the most,
  // well short of 2000.
  const afterSearches = (count: number, act: () => void) => {
    let searches = 0
    return site.on(SEARCH, ({ body }, answer) => {
      searches += 1
      if (searches === count) act()
      body.maxResults = PAGE_SIZE
      return answer()
    })
  }

  const stopping = afterSearches(20, cancel)
  expect(await sync()).toMatchObject({ cancelled: true })
  stopping()
  const afterStop = stored()
  expect(afterStop).toBeGreaterThan(300)

  // This process lets go of the database before the child works on the same file.
  closeDb()
  const child = spawn(
    process.execPath,
    ['--input-type=module', '--eval', RUN_ALONE, connection.id, apiToken],
    { stdio: ['ignore', 'ignore', 'inherit'] },
  )
  // The site runs in this process, so it can count the child's searches and kill it at the 20th.
  // SIGKILL leaves the child no chance to finish a write or close the file.
  const killing = afterSearches(20, () => child.kill('SIGKILL'))
  // Node gives the exit code and the signal, and the code is null for a process that a signal
  // ended.
  expect(await once(child, 'exit')).toEqual([null, 'SIGKILL'])
  killing()
  checkTestStore()
  expect(stored()).toBeGreaterThan(afterStop)

  let runs = 0
  // The cap of four makes a mirror that never fills up fail in the comparison below rather than
  // loop until the timeout.
  while (stored() < 2000 && runs < 4) {
    await sync()
    runs += 1
  }
  const statuses = new Map(site.statuses.map(({ id, name }) => [id, name]))
  const sprintOf = ({ sprintIds, statusId }: SiteIssue) => {
    const sprint = site.sprints.find(({ id }) => id === sprintIds[0])
    // A closed sprint is expected on tickets that are done, and on no others. A ticket without a
    // sprint passes this check, but has no name to give.
    const isThere = sprint?.state !== 'closed' || statuses.get(statusId) === 'Done'
    return isThere ? sprint?.name : undefined
  }
  const expected = site.issues.map(issue =>
    [issue.key, issue.summary, statuses.get(issue.statusId), sprintOf(issue), issue.updated].join(),
  )
  const mirrored = listTicketsFromDb(connection.id).map(({ key, title, status, sprint, updatedAt }) =>
    [key, title, status.name, sprint?.name, updatedAt].join(),
  )
  expect(mirrored.sort()).toEqual(expected.sort())

  const since = new Date(Date.now() - 179 * DAY_MS).toISOString()
  const moves = site.issues.filter(({ updated }) => updated > since).flatMap(({ histories }) => histories)
  // A lower bound, since tickets that were last updated before `since` may have events stored too.
  expect(getDb().prepare('SELECT count(*) FROM ticket_status_events').pluck().get()).toBeGreaterThanOrEqual(
    moves.length,
  )
})
