/*
 * Pages through the issue lists of a sprint and a board, first by offset and then by page token
 * once the test site has switched the earlier lists off. Both phases share one test and one
 * connection, because the code remembers for each connection that its lists have moved.
 */
import { expect, test } from 'vitest'
import type { Board, Sprint } from '../../../shared/jira/jiraProjects'
import { connectTestSite } from '../testing'
import {
  type JiraIssueIdPage,
  listJiraBoardIssueIdsPage,
  listJiraSprintIssueIdPage,
  listJiraSprintIssuePage,
} from './issueLists'

const source = { providerId: 'jira', externalId: '1', url: '' }
const board = { id: 'board', source, name: 'QM board' } as Board
const sprint = { id: 'sprint', source, name: 'QM Sprint 1' } as Sprint

test('finds the end of a list that says how long it is, before and after Jira moves it', async () => {
  const { site, connection, jira } = await connectTestSite()
  for (let count = 0; count < 5; count += 1) site.addIssue({ sprintIds: [1] })
  const ids = site.issues.map(({ id }) => `${connection.id}:ticket:${id}`)

  // Follows `nextStartAt` from offset 0, whether it is a number or a token. The limit of 9 pages
  // makes a list without an end fail the comparison instead of hanging.
  const readAll = async (list: typeof listJiraSprintIssueIdPage | typeof listJiraBoardIssueIdsPage) => {
    const pages: string[][] = []
    let start: number | string | undefined = 0
    while (start !== undefined && pages.length < 9) {
      const page: JiraIssueIdPage = await list(jira, { ...board, ...sprint } as Board & Sprint, start, 2)
      pages.push(page.issueIds)
      start = page.nextStartAt
    }
    return pages
  }
  const pages = [ids.slice(0, 2), ids.slice(2, 4), ids.slice(4)]
  expect(await readAll(listJiraBoardIssueIdsPage)).toEqual(pages)
  expect(await readAll(listJiraSprintIssueIdPage)).toEqual(pages)
  // All five issues fill this page exactly, so its length alone can't tell that the list ends
  // here.
  const full = await listJiraSprintIssuePage(jira, sprint, 0, 5)
  const { id, updated } = site.issues[4]!
  const projectId = `${connection.id}:project:10010`
  expect(full.issues[4]).toEqual({ id: ids[4], externalId: id, projectId, updatedAt: updated })
  expect(full.nextStartAt).toBeUndefined()

  // A 404 from the earlier list leads to the new one, and this error is the new one's. As that
  // list didn't answer, the connection isn't marked as moved, which the count of requests below
  // relies on.
  const missing = { ...sprint, source: { ...source, externalId: '404' } }
  await expect(listJiraSprintIssueIdPage(jira, missing)).rejects.toThrow('HTTP 404')

  site.settings.agileIssueLists = false
  site.requests = []
  expect(await readAll(listJiraSprintIssueIdPage)).toEqual(pages)
  expect(await readAll(listJiraBoardIssueIdsPage)).toEqual(pages)
  // Only the very first page tries the earlier list. After that come three pages for each of the
  // two lists, which makes six.
  expect(site.asked(/rest\/agile/)).toHaveLength(1)
  expect(site.asked(/rest\/software/)).toHaveLength(6)
})
