/*
 * Runs the Confluence requests against a test site: listing and reading pages, turning the link to
 * a list's next part into a path, and writing drafts. The listing test repeats its steps with an
 * API token and with a lease, as both must give the same documents. The draft test carries the
 * site's state from step to step, up to a final count of pages.
 */
import { expect, test } from 'vitest'
import { type DocSummary, docSummarySchema, documentSchema } from '../../../shared/confluence/confluence'
import type { SitePage } from '../../../test/atlassian/siteData'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import { AnswerLost } from '../../http/errors'
import { openTestStore } from '../../store/testing/openTestStore'
import { connectTestSite } from '../testing'
import { normalizeConfluenceNextPath } from './confluenceRequest'
import { createConfluenceDraftPage } from './createDraftPage'
import { confluencePageLists, getConfluencePage, readConfluencePages } from './pages'
import { listConfluenceSpaces } from './spaces'

const dayTime = (day: number) => `2026-03-0${day}T12:00:00.000Z`

/**
 * Unless the values say otherwise, a page is created on day 1 and only its version has the given
 * day, which is the date that updatedAt shows.
 */
function addPage(site: AtlassianSite, day: number, values: Partial<SitePage> = {}) {
  const authorId = site.account.accountId
  site.pages.push({
    id: String(day),
    spaceId: '65537',
    title: `Day ${day}`,
    status: 'current',
    authorId,
    created: dayTime(1),
    version: { number: day, created: dayTime(day), authorId },
    body: `<p>Day ${day}</p>`,
    ...values,
  })
}

test('lists the pages that changed, and no more of them than it takes', async () => {
  openTestStore()
  const { site, connection, apiToken, lease } = await connectTestSite()
  site.spaces.push({ id: '2', key: 'OPS', name: 'Operations' })
  for (const day of [1, 2, 3, 4, 5, 6, 7]) addPage(site, day)
  addPage(site, 8, { spaceId: '2' })
  for (const access of [apiToken, () => lease('confluence-read')]) {
    const spaces = await listConfluenceSpaces({ connection, access }, 1)
    expect(spaces).toEqual(site.spaces)
    const read = async (lists: string[], since?: string) => {
      const found: DocSummary[] = []
      for await (const { docs } of readConfluencePages({ connection, access }, spaces, lists, since))
        found.push(...docs)
      return found
    }
    site.requests = []
    // The start is inclusive: Day 5 changed at that very time and is read, Day 4 is not. One space
    // is read after the other, so Day 8 of OPS comes last though it is the newest.
    const docs = await read(confluencePageLists(spaces, { limit: 2 }), dayTime(5))
    expect(docs.map(({ title, spaceId }) => [title, spaceId])).toEqual([
      ['Day 7', 'QM'],
      ['Day 6', 'QM'],
      ['Day 5', 'QM'],
      ['Day 8', 'OPS'],
    ])
    expect(site.requests).toHaveLength(4)
    expect(docSummarySchema.parse(docs[0])).toEqual({
      id: `${connection.id}:confluence-doc:7`,
      source: { providerId: 'confluence', externalId: '7', url: `${site.url}/wiki/spaces/QM/pages/7/Day+7` },
      title: 'Day 7',
      spaceId: 'QM',
      updatedAt: dayTime(7),
    })
    // The limit is the size of one answer, not of the result: 3 at a time still bring all 8. Both
    // spaces are in one list here, so Day 8 comes first.
    const all = await read(confluencePageLists(spaces, { limit: 3, isWholeSite: true }))
    expect(all.map(({ title }) => title)).toEqual([8, 7, 6, 5, 4, 3, 2, 1].map(day => `Day ${day}`))
    const document = await getConfluencePage({ connection, access }, docs[0]!)
    expect(documentSchema.parse(document)).toEqual({
      ...docs[0],
      body: { format: 'markdown', body: 'Day 7' },
      version: 7,
    })
  }
})

test('never follows a link to another site', () => {
  const apiBase = 'https://gateway.example/ex/confluence/1'
  const lease = {
    mode: 'bearer',
    accessToken: '',
    apiBase,
    webBase: '',
    capability: 'confluence-read',
    expiresAt: '',
  } as const
  for (const next of ['/wiki/api/v2/pages?cursor=a%3D', 'https://else.example/wiki/api/v2/pages?cursor=a%3D'])
    expect(normalizeConfluenceNextPath(next, 'token')).toBe('/wiki/api/v2/pages?cursor=a%3D')
  // The first is resolved as a relative path, which gives it the slash. The second parses as a
  // link with the scheme "x", whose path has no slash until one is added.
  for (const next of ['@else.example/wiki', 'x:@else.example/wiki'])
    expect(normalizeConfluenceNextPath(next, 'token')).toBe('/@else.example/wiki')
  // The lease's address has the path /ex/confluence/1, which is cut off the link to leave a path
  // like those that the requests take.
  expect(normalizeConfluenceNextPath(`${apiBase}/wiki/api/v2/pages?limit=1`, lease)).toBe(
    '/wiki/api/v2/pages?limit=1',
  )
})

test('writes a draft into the space that was named, once', async () => {
  const { site, connection, jira, lease } = await connectTestSite()
  const draft = { title: 'Plan', bodyMarkdown: '# Ship & rest' }
  const { pageId, url } = await createConfluenceDraftPage(jira, { ...draft, spaceKey: 'QM' })
  expect(site.pages).toMatchObject([{ id: pageId, title: 'Plan', status: 'draft', spaceId: '65537' }])
  expect(url).toBe(`${site.url}/wiki/pages/resumedraft.action?draftId=${pageId}`)
  site.spaces.unshift({ id: '1', key: 'PAST', name: 'Of years ago', archived: true })
  await createConfluenceDraftPage(jira, draft)
  // Taking the draft out again leaves one page on the site, which the count further down relies
  // on.
  expect(site.pages.pop()?.spaceId).toBe('65537')
  await expect(createConfluenceDraftPage(jira, { ...draft, spaceKey: 'NO' })).rejects.toThrow(
    'Confluence space "NO" was not found.',
  )
  await expect(
    createConfluenceDraftPage({ connection, access: lease('confluence-read') }, draft),
  ).rejects.toThrow('This QuartzMill Cloud connection is read-only.')
  site.on('POST /wiki/api/v2/pages', 502, 1)
  await expect(createConfluenceDraftPage(jira, draft)).rejects.toThrow('Confluence did not answer.')
  site.on('POST /wiki/api/v2/pages', () => ({ body: {} }), 1)
  await expect(createConfluenceDraftPage(jira, draft)).rejects.toThrow(AnswerLost)
  // Still the first draft alone: the refused ones wrote nothing, and the write that met a 502
  // wasn't sent a second time, which would have added a page.
  expect(site.pages).toHaveLength(1)
  // The site now expects another token than the saved one, so this step has to come last.
  site.account.apiToken = 'renewed'
  await expect(listConfluenceSpaces(jira)).rejects.toThrow(
    'Confluence rejected the saved Atlassian credentials. Reconnect Jira and try again.',
  )
})
