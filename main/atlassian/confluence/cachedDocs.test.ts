/*
 * Pins down what getCachedConfluenceDocument returns, and what it leaves in the store, when
 * Confluence answers, fails, is slow or no longer has the page. Stored copies start with the text
 * 'Old' while the site's page says 'New', so the text that comes back shows its source. Within a
 * test the steps share one site, store and connection, so they can't be reordered.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { ConfluenceDocument } from '../../../shared/confluence/confluence'
import { sleep } from '../../http/sleep'
import { getConfluenceDocumentFromDb, upsertConfluenceDocument } from '../../store/confluence/confluenceDocs'
import { upsertConfluenceSpaces } from '../../store/confluence/confluenceSpaces'
import { deleteSecrets } from '../../store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { openTestStore } from '../../store/testing/openTestStore'
import { connectTestWorkspace } from '../testing'
import { getCachedConfluenceDocument } from './cachedDocs'
import { docId } from './pages'

/**
 * The text must not be empty: with an empty one, a failed read would reach the caller instead of
 * this copy. Documents of two connections share the number '1' but not the id.
 */
const ofConnection = (connectionId: string): ConfluenceDocument => ({
  id: docId(connectionId, '1'),
  source: { providerId: 'confluence', externalId: '1', url: '' },
  title: 'Plan',
  spaceId: 'QM',
  updatedAt: '2026-03-01T12:00:00.000Z',
  body: { format: 'markdown', body: 'Old' },
  version: 1,
})

vi.mock('../../http/sleep', { spy: true })
beforeEach(() => {
  openTestStore()
  // Waiting never ends here, so that Confluence doesn't count as slow on a busy machine.
  vi.mocked(sleep)
    .mockReset()
    .mockReturnValue(new Promise(() => {}))
})

test('shows the text that is here when Confluence fails or is slow, until the page is surely gone', async () => {
  const { site, connection } = await connectTestWorkspace()
  const page = ofConnection(connection.id)
  upsertConfluenceDocument(connection.id, page)
  const open = async () => (await getCachedConfluenceDocument(page.id)).body.body
  // A 400 doesn't say that the page is gone, so the copy stays and is shown.
  site.on(/GET .*pages/, 400, 1)
  expect(await open()).toBe('Old')

  // This one wait ends at once and wins the race against the answer held back below, as if the
  // patience had run out.
  vi.mocked(sleep).mockResolvedValueOnce()
  const held = site.hold(/GET .*pages/)
  expect(await open()).toBe('Old')
  const authorId = site.account.accountId
  const created = '2026-03-02T12:00:00.000Z'
  site.pages.push({
    id: '1',
    spaceId: '65537',
    title: 'Plan',
    status: 'current',
    authorId,
    created,
    version: { number: 2, created, authorId },
    body: '<p>New</p>',
  })
  held.release()
  // The read that lost the race goes on with nobody awaiting it and still stores its result, hence
  // the polling.
  await expect.poll(() => getConfluenceDocumentFromDb(page.id)?.body.body).toBe('New')

  // Someone with an expired token is told of no page either, nor of its space.
  site.on(/GET .*pages/, 404)
  const hide = site.on(/GET .*spaces/, { body: { results: [] } })
  expect(await open()).toBe('New')
  hide()
  // With the space listed again, the same 404 counts as a deletion. The copy is dropped before the
  // error is passed on, so there is none to fall back on.
  await expect(open()).rejects.toThrow('That page is no longer in Confluence.')
  expect(getConfluenceDocumentFromDb(page.id)).toBeUndefined()
})

test('opens a page as it is now, or as it was while Confluence is out of reach', async () => {
  const { site, connection } = await connectTestWorkspace()
  const authorId = site.account.accountId
  const created = '2026-03-02T12:00:00.000Z'
  site.pages.push({
    id: '1',
    spaceId: '65537',
    title: 'Plan',
    status: 'current',
    authorId,
    created,
    version: { number: 2, created, authorId },
    body: '<p>New</p>',
  })
  const [own, foreign] = [ofConnection(connection.id), ofConnection('another')]
  for (const [connectionId, document] of [
    [connection.id, own],
    ['another', foreign],
  ] as const)
    upsertConfluenceDocument(connectionId, document)
  const open = async (id: string) => (await getCachedConfluenceDocument(id)).body.body

  expect(await open(own.id)).toBe('New')
  expect(getConfluenceDocumentFromDb(own.id)).toMatchObject({ body: { body: 'New' }, updatedAt: created })
  // The page was moved, which is no change that a list would tell of.
  upsertConfluenceSpaces(connection.id, [{ id: '2', key: 'OPS', name: 'Operations' }])
  site.spaces.push({ id: '2', key: 'OPS', name: 'Operations' })
  site.pages[0]!.spaceId = '2'
  await open(own.id)
  expect(getConfluenceDocumentFromDb(own.id)).toMatchObject({
    spaceId: 'OPS',
    source: { url: `${site.url}/wiki/spaces/OPS/pages/1/Plan` },
  })
  // This site has another page under the same number.
  expect(await open(foreign.id)).toBe('Old')
  await expect(open('nowhere')).rejects.toThrow('That Confluence doc is not in the local cache.')

  const [stored] = site.pages
  for (const [status, message] of [
    ['archived', 'That page is archived in Confluence.'],
    ['trashed', 'That page is no longer in Confluence.'],
  ] as const) {
    stored!.status = status
    await expect(open(own.id)).rejects.toThrow(message)
    expect(getConfluenceDocumentFromDb(own.id)).toBeUndefined()
    // The read has just deleted the copy, so it is put back for the next round and for the checks
    // without access below.
    upsertConfluenceDocument(connection.id, { ...own, body: { format: 'markdown', body: 'New' } })
  }

  // The site has the page as trashed by now, so 'New' can only come from the store.
  deleteSecrets(connection.id)
  expect(await open(own.id)).toBe('New')
  await expect(open('nowhere')).rejects.toThrow('Atlassian credentials are missing.')
  // The status is looked at before the credentials, so the message changes although the secrets
  // are still missing.
  upsertConnectionToDb({ ...connection, status: 'disconnected' })
  expect(await open(own.id)).toBe('New')
  await expect(open('nowhere')).rejects.toThrow('Connect Jira before loading Confluence docs.')
})
