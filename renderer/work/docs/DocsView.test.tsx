/*
 * Draws the whole docs view in a browser and checks how its search, list and preview work
 * together. Each test passes its own props to show, which fills in the rest, and then looks at
 * what is drawn. The back end is played by onSearchDocs, while the page's own search runs for real
 * over the three listed pages and the one opened document.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { ConfluenceDocument, DocSearchResult, DocSummary } from '../../../shared/confluence/confluence'
import { draw, host } from '../../foundation/testing/draw'
import { DocsView, type DocsViewProps } from './DocsView'

const docOf = (id: string, title = id): DocSummary => ({
  id,
  title,
  source: { providerId: 'confluence', externalId: id, url: `https://northgate.example/${id}` },
  spaceId: 'ENG',
  updatedAt: '2027-03-05T15:07:00Z',
})
/**
 * Only its title holds "refund", while the page below holds the word only in its opened text, so
 * the two cover both ways of matching here.
 */
const refunds = docOf('refunds', 'Refund rules')
const release = docOf('release', 'How we release')
const opened: ConfluenceDocument = {
  ...release,
  body: { format: 'markdown', body: 'Refund first, **think** afterwards.' },
  version: 3,
}

const rows = () => [...host.querySelectorAll('li strong')].map(({ textContent }) => textContent)

function show(props: Partial<DocsViewProps> = {}) {
  draw(
    <DocsView
      docs={[release, refunds, docOf('travel')]}
      documentsById={{ release: opened }}
      activeSpaceId="ENG"
      docState="idle"
      jiraConnected
      onRefreshDocs={() => {}}
      onSearchDocs={async () => []}
      onSelectDoc={() => {}}
      {...props}
    />,
  )
}

test('what the back end finds comes first, and what only the page finds is not lost', async () => {
  const answers: Record<string, DocSearchResult[]> = {
    refund: [
      { doc: { ...docOf('elsewhere'), spaceId: 'OPS' }, match: 'title' },
      { doc: docOf('older'), match: 'title' },
      { doc: docOf('travel'), match: 'body' },
    ],
  }
  // The failing query leaves the page to its own search, which still finds "How we release" by its
  // title.
  const onSearchDocs = vi.fn(async (query: string) => {
    if (query === 'release') throw new Error('The index is damaged.')
    return answers[query] ?? []
  })
  show({ onSearchDocs })
  const field = page.getByPlaceholder('Search docs')
  await field.fill('refund')
  // "elsewhere" is left out because it belongs to OPS. The back end's order stays, then come the
  // page's own finds, a title match before a body match.
  await expect.poll(rows).toEqual(['older', 'travel', 'Refund rules', 'How we release'])
  await field.fill('release')
  await expect.poll(rows).toEqual(['How we release'])
  await field.fill('nothing of that kind')
  await expect.element(page.getByText('No docs match that search')).toBeVisible()
  // Forgets the calls so far, so that the check below is about the blank query alone.
  onSearchDocs.mockClear()
  await field.fill('  ')
  await expect.poll(rows).toHaveLength(3)
  expect(onSearchDocs).not.toHaveBeenCalled()
})

test('an opened page is read beside the list, and handed over whole', async () => {
  const onAskAgent = vi.fn()
  show({ selectedDocId: 'release' })
  await expect.element(page.getByText('Select a page to preview.')).toBeVisible()
  // An id without its document marks no row while nothing is loading.
  expect(host.querySelector('[aria-current]')).toBeNull()
  show({ selectedDocId: 'release', selectedDocument: opened, onAskAgent })
  expect(host.querySelector('[aria-current]')?.textContent).toContain('How we release')
  expect(host.querySelector('article strong')?.textContent).toBe('think')
  await page.getByRole('button', { name: 'Ask AI about this doc' }).click()
  expect(onAskAgent).toHaveBeenCalledWith(opened)
})

test('whoever went on from a page by what it cites can scroll the next by keyboard', async () => {
  const citing = {
    ...opened,
    body: { ...opened.body, body: '[Refund rules](https://northgate.example/refunds)' },
  }
  show({ selectedDocId: 'release', selectedDocument: citing })
  const citation = page.getByRole('link', { name: 'Refund rules' }).element()
  // The focused link vanishes with the next page, so the focus has to be moved to the new text.
  if (citation instanceof HTMLElement) citation.focus()
  // The later spread wins: the id and title of refunds, with the body of the opened page.
  show({ selectedDocId: 'refunds', selectedDocument: { ...opened, ...refunds } })
  await expect.poll(() => document.activeElement?.textContent).toBe('Refund first, think afterwards.')
})
