/*
 * Drives the palette in a real page with real key presses and reads the outcome from the DOM.
 * Document searches do not answer by themselves: each one leaves its settling function in a shared
 * map, so a test decides when and in which order answers arrive. The last test puts a drawer
 * beneath the palette to see which of the two an Escape reaches.
 */
import '../../foundation/look/index.css'
import { type ComponentProps, useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { DocSearchResult } from '../../../shared/confluence/confluence'
import { Drawer } from '../../foundation/components/Drawer'
import { draw } from '../../foundation/testing/draw'
import { CommandPalette } from './CommandPalette'

/**
 * Keyed by the query as typed so far, so typing "ref" leaves entries for "r", "re" and "ref". It
 * is not emptied between tests; asking the same query again replaces its entry.
 */
const asked = new Map<string, (found: DocSearchResult[] | Error) => void>()
const onSelect = vi.fn()

beforeEach(() => {
  onSelect.mockClear()
})

/**
 * Two titles share a beginning and the third does not, so a query such as "ref" splits them.
 */
const docs = ['Refund plan', 'Refund history', 'Glossary'].map(title => ({
  id: title,
  source: { providerId: 'confluence', externalId: title, url: '' },
  title,
  spaceId: 'DOCS',
  updatedAt: '2026-03-01T08:00:00.000Z',
}))
const syncJira = {
  kind: 'action' as const,
  id: 'sync-jira',
  title: 'Sync Jira',
  subtitle: 'Sync all',
  run: () => {},
}
/**
 * The list of views must contain "docs", since documents are left out of the results without that
 * view.
 */
const inputs: ComponentProps<typeof CommandPalette> = {
  actions: [syncJira],
  activeSpaceId: 'DOCS',
  docs,
  documentsById: {},
  tickets: [],
  views: ['board', 'docs'],
  onClose: () => {},
  // The promise stays open until a test calls the stored function: an Error rejects it, anything
  // else resolves it.
  onSearchDocs: query =>
    new Promise((resolve, reject) =>
      asked.set(query, found => (found instanceof Error ? reject(found) : resolve(found))),
    ),
  onSelect,
}
const show = (change: Partial<typeof inputs> = {}) => draw(<CommandPalette {...inputs} {...change} />)
/**
 * A row's subtitle has the class "cut" too, so the selector takes only the first span of its kind.
 */
const titles = () =>
  [...document.querySelectorAll('[role=option] > .cut:first-of-type')].map(each => each.textContent)
const active = () => document.querySelector('[aria-selected=true] > .cut')?.textContent
/**
 * Drops actions, views and the question, which leaves the documents in the order shown.
 */
const foundDocs = () => titles().filter(title => docs.some(doc => doc.title === title))

// The keys follow the flat list, where views come before documents: Sync Jira 0, Board 1, Docs 2,
// then the documents at 3 to 5. So one step down lands on Board although a document is drawn next,
// and two steps up go over 0 round to Glossary at 5.
test('the arrows go through one list, whatever the groups, and Enter takes what they reached', async () => {
  show()
  expect(titles()).toEqual(['Sync Jira', 'Refund plan', 'Refund history', 'Glossary', 'Board', 'Docs'])
  await userEvent.keyboard('{ArrowDown}')
  expect(active()).toBe('Board')
  await userEvent.keyboard('{ArrowUp}{ArrowUp}')
  expect(active()).toBe('Glossary')
  const field = document.activeElement!
  expect(document.getElementById(field.getAttribute('aria-activedescendant')!)?.textContent).toContain(
    'Glossary',
  )

  await userEvent.keyboard('jira')
  expect(active()).toBe('Sync Jira')
  await userEvent.keyboard('{ArrowUp}{Enter}')
  expect(onSelect.mock.lastCall).toEqual([expect.objectContaining({ kind: 'ask', title: 'Ask: jira' })])

  // A sync that starts elsewhere takes its action out of the open list.
  show({ actions: [] })
  // The list shrinks from two results to one while the query stays, so the highlight falls back to
  // the first place instead of pointing past the end.
  expect([titles(), active()]).toEqual([['Ask: jira'], 'Ask: jira'])
})

test('answers to older queries are ignored, and the last one stays until the next', async () => {
  const answer = (query: string, ...found: typeof docs) =>
    asked.get(query)?.(found.map(doc => ({ doc, match: 'title' })))
  const [plan, history, glossary] = docs as [(typeof docs)[0], (typeof docs)[0], (typeof docs)[0]]
  show()
  await userEvent.keyboard('ref')
  expect(foundDocs()).toEqual(['Refund history', 'Refund plan'])

  // The second document has the same title but another space, so it would show up as a second
  // "Refund plan" if it were let through.
  answer('ref', plan, { ...plan, id: 'elsewhere', spaceId: 'OPS' })
  await expect.poll(foundDocs).toEqual(['Refund plan'])
  await userEvent.keyboard('un')
  expect(foundDocs()).toEqual(['Refund plan'])
  answer('refun', history)
  await expect.poll(foundDocs).toEqual(['Refund history'])
  // This answer belongs to a query that has been typed past, so Glossary must not appear.
  answer('refu', glossary)
  await userEvent.keyboard('d')
  expect(foundDocs()).toEqual(['Refund history'])

  // A failed search counts as no answer, and the page's own search over the given documents takes
  // over again.
  asked.get('refund')?.(new Error('no index'))
  await expect.poll(foundDocs).toEqual(['Refund history', 'Refund plan'])
})

const closeDrawer = vi.fn()

function Screen() {
  const [open, setOpen] = useState(true)
  const width = { width: 400, minWidth: 400, maxWidth: 500, onWidthChange: () => {} }
  return (
    <>
      <Drawer open onClose={closeDrawer} name="Task" closeLabel="Close" resizeLabel="Resize" {...width}>
        <p>Refund</p>
      </Drawer>
      {open && <CommandPalette {...inputs} onClose={() => setOpen(false)} />}
    </>
  )
}

test('Escape closes the palette and leaves the drawer beneath open', async () => {
  draw(<Screen />)
  await userEvent.keyboard('{Escape}')
  // The empty list of calls shows that the first Escape was used up by the palette. The second
  // finds no palette and reaches the drawer.
  expect([document.querySelector('.command-palette'), closeDrawer.mock.calls]).toEqual([null, []])
  await userEvent.keyboard('{Escape}')
  expect(closeDrawer).toHaveBeenCalledOnce()
})
