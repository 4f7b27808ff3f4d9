import type { GitLabSite } from '../../../test/gitlab/startGitLabSite'
import { listGitCommitsFromDb } from '../../store/gitlab/commitQueries'
import { cancelGitLabSync, withGitLabSyncSlot } from '../../sync/syncRegistry'
import { connectTestGitLab } from '../testing'
import { syncGitLab } from './syncGitLab'

export const sync = (options: Partial<Parameters<typeof syncGitLab>[0]> = {}) =>
  withGitLabSyncSlot('default', cancellation => syncGitLab({ cancellation, ...options }))
export const stop = () => cancelGitLabSync('default')

const HOUR = 3_600_000
export const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString()

/** A connection with the first project of its site. */
export async function connect() {
  const { site, connection } = await connectTestGitLab()
  const [project] = site.projects
  project!.repositorySize = 1
  const commits = () => listGitCommitsFromDb({ connectionId: connection.id, limit: 5000 })
  return { site, connection, project: project!, commits }
}

/** Has the site answer with made-up commits. `hours` says how long ago each was made, an hour after its parent. */
export function serveCommits(site: GitLabSite, hours: number[]): void {
  // Thousandths of an hour keep fractions apart, and the same age gives the same id in each call:
  // 1.25 becomes 1250, which is 4e2 in hex, behind zeros up to 40 digits.
  const idOf = (made: number) =>
    Math.round(made * 1000)
      .toString(16)
      .padStart(40, '0')
  const commits = hours
    .toSorted((a, b) => a - b)
    .map(made => ({
      id: idOf(made),
      short_id: idOf(made).slice(-8),
      parent_ids: [idOf(made + 1)],
      title: `C${made}`,
      committed_date: hoursAgo(made),
      web_url: 'https://git',
    }))
  site.on(/repository\/commits\?/, ({ query }) => {
    const start = (Number(query.page) - 1) * Number(query.per_page)
    // Compared as text, which fits ISO times in UTC. A `since` in the query is ignored.
    const listed = commits.filter(({ committed_date }) => !query.until || committed_date <= query.until)
    return { body: listed.slice(start, start + Number(query.per_page)) }
  })
}

/**
 * `to` itself is left out: range(1, 91, 0.25) has 360 numbers and ends at 90.75.
 */
export const range = (from: number, to: number, step = 1) =>
  Array.from({ length: Math.round((to - from) / step) }, (_, index) => from + index * step)
