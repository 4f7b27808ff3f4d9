/*
 * Tests the development view in a real page, from a request or a click through to what the tabs
 * show. Each test first sets the GitLab answers with answerWith and then draws, because the view
 * may ask for data as soon as it is drawn. Drawing a second time hands new props to the view,
 * which is how a later request or a new message reaches it. Where the order of answers matters,
 * heldAnswer keeps a call open until the test settles it.
 */
import '../foundation/look/index.css'
import { type ComponentProps, useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { RepositoryTreeEntry } from '../../shared/gitlab/gitlabRepositories'
import { draw, host } from '../foundation/testing/draw'
import { heldAnswer } from '../foundation/testing/heldAnswer'
import { type CodeOpenRequest, DevelopmentView } from './DevelopmentView'
import { answerWith, commitOf, projectOf } from './testing/answerWith'

const nothing = () => {}
/**
 * Fields given by a test come last in the spread, so they replace the defaults. Both repositories
 * are selected, since the Commits tab shows a prompt instead of its list when none is.
 */
const view = (fields: Partial<ComponentProps<typeof DevelopmentView>> = {}) => (
  <DevelopmentView
    gitlabConnected
    jiraConnected
    projects={[projectOf('api', { selected: true }), projectOf('web', { selected: true })]}
    syncState="idle"
    mirrorWork={{ working: false }}
    inspectorPanel={null}
    onCommitInspect={nothing}
    onSync={nothing}
    onRefreshProjects={nothing}
    onSetSelectedProjects={async () => {}}
    onMirror={nothing}
    onMirrorBatch={nothing}
    onDismissMirrorMessage={nothing}
    onDismissMirrorBatch={nothing}
    {...fields}
  />
)

/** The page's list follows what is saved, as it does in the shell. */
function Repositories({ onSave }: { onSave: (ids: string[]) => Promise<void> }) {
  // The ids are deliberately out of order, so that a list sorted by path can be told from one that
  // keeps the given order.
  const [projects, setProjects] = useState(['c', 'a', 'b'].map(id => projectOf(id)))
  return view({
    projects,
    // The projects change after the save has been answered, so a held answer leaves the props as
    // they were while further ticks are made.
    async onSetSelectedProjects(ids) {
      await onSave(ids)
      // The ids are the whole selection and not a change to it: a project that is missing from
      // them becomes unselected.
      setProjects(projects.map(project => ({ ...project, selected: ids.includes(project.id) })))
    },
  })
}

const tab = (name: string) => page.getByRole('tab', { name })
/**
 * The name must match exactly, or 'src' would also find the button 'src/app.ts'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })

// The two requests differ in nothing but their nonce. Between them the Files tab is opened, so the
// second one has something to bring back.
test('each request brings its tab, also when it asks the same again', async () => {
  answerWith({ searchGitLabCommits: async () => [commitOf('aaa')], getGitLabCommitDiff: async () => [] })
  const request = (nonce: number): CodeOpenRequest => ({
    tab: 'commits',
    projectId: 'api',
    search: 'aaa',
    nonce,
  })
  draw(view({ initialRequest: request(1) }))
  await expect.element(page.getByRole('textbox')).toHaveValue('aaa')
  await tab('Files').click()
  expect(page.getByRole('textbox', { name: 'Search commits' }).query()).toBeNull()
  draw(view({ initialRequest: request(2) }))
  await expect.element(page.getByRole('button', { name: 'Change aaa' })).toBeInTheDocument()
  expect(page.getByRole('combobox', { name: 'Repository' }).element().textContent).toBe('acme/api')
  // Choosing the tab that is already open drops the requested project. That changes the key of the
  // commits view, which starts again with all selected repositories.
  await tab('Commits').click()
  expect(page.getByRole('combobox', { name: 'Repository' }).element().textContent).toBe('All selected repos')

  await tab('Repositories').click()
  // Browsing from a repository's row also drops the search, so 'aaa' must not come back in the
  // text field.
  await button('Browse commits for acme/web').click()
  await expect.element(page.getByRole('textbox')).toHaveValue('')
})

// The request brings a name and a user id. The commits are asked for by the id, while the box goes
// on showing 'Ines Carvalho', though the one stored author name is 'ines.c'.
test('a person is asked for by all of their names', async () => {
  const listGitLabCommits = vi.fn(async () => [commitOf('aaa', { authorName: 'ines.c' })])
  answerWith({ listGitLabCommits, listGitLabCommitAuthors: async () => ['ines.c'] })
  draw(view({ initialRequest: { tab: 'commits', author: 'Ines Carvalho', authorUserId: 'ines', nonce: 1 } }))
  await expect.element(page.getByRole('combobox', { name: 'Author' })).toHaveTextContent('Ines Carvalho')
  expect(listGitLabCommits).toHaveBeenLastCalledWith(expect.objectContaining({ authorUserIds: ['ines'] }))
})

test('a sync is asked for without the click', async () => {
  const onSync = vi.fn()
  answerWith({})
  draw(view({ onSync }))
  await button('Sync').click()
  // One call with an empty argument list: a handler passed straight to the button would have
  // received the click event here.
  expect(onSync.mock.calls).toEqual([[]])
})

test('only what somebody asked for is read out', async () => {
  answerWith({})
  const byItself = { syncMessage: 'Syncing commits for acme/api', syncsByItself: true }
  draw(view(byItself))
  await expect.element(page.getByRole('status')).toHaveAttribute('aria-live', 'off')
  // The sync still runs by itself, but the message of the mirror work now takes its place in the
  // status, and the attribute that silenced it must be gone.
  draw(
    view({
      ...byItself,
      mirrorWork: { working: false, message: { kind: 'info', text: 'Cloned acme/api.' } },
    }),
  )
  await expect.element(page.getByRole('status')).not.toHaveAttribute('aria-live')
  await expect.element(page.getByRole('status')).toHaveTextContent('Cloned acme/api.')
})

// Both saves are held open. The second tick therefore has to build on the first choice before the
// projects show it.
test('a quick second tick builds on the first, and no row moves', async () => {
  const saved: string[][] = []
  const answers = [heldAnswer<void>(), heldAnswer<void>()]
  answerWith({})
  draw(
    <Repositories
      onSave={ids => {
        saved.push(ids)
        // The id list has just been pushed, so the first save gets answer 0 and the second gets
        // answer 1.
        return answers[saved.length - 1]!.answer
      }}
    />,
  )
  await page.getByRole('checkbox', { name: 'Select acme/c' }).click()
  await page.getByRole('checkbox', { name: 'Select acme/a' }).click()
  // The second save still holds 'c'. Built from the projects as they were drawn, it would have
  // been ['a'] and would have undone the first tick.
  expect(saved).toEqual([['c'], ['c', 'a']])
  answers[0]!.give()
  await expect.element(page.getByRole('checkbox', { name: 'Select acme/a' })).toBeChecked()
  answers[1]!.give()
  // The rows are in path order although a and c are now selected and b is not: selecting a row
  // doesn't lift it above the others.
  expect([...host.querySelectorAll('.repo-path')].map(path => path.textContent)).toEqual([
    'acme/a',
    'acme/b',
    'acme/c',
  ])
})

test('neither a late folder nor a failed file takes the place of what is shown', async () => {
  const entry = (path: string, type: RepositoryTreeEntry['type']) => ({ id: path, name: path, path, type })
  const folders = { docs: heldAnswer<RepositoryTreeEntry[]>(), src: heldAnswer<RepositoryTreeEntry[]>() }
  // The first call is for the root, which has no path and is answered at once. The two folders
  // stay open until the test gives their entries.
  const listGitLabRepositoryTree = vi.fn(({ path }) =>
    path
      ? folders[path as 'docs' | 'src'].answer
      : Promise.resolve([entry('docs', 'tree'), entry('src', 'tree')]),
  )
  answerWith({
    listGitLabRepositoryTree,
    getGitLabRepositoryFile: async ({ path, ref }) => {
      if (path === 'src/gone.ts') throw new Error('Not found.')
      // The null character makes the logo count as a file without text. The other files have
      // 20,000 characters, more than the view shows.
      return { path, ref, content: path === 'src/logo.png' ? 'PNG\0' : 'x'.repeat(20_000), encoding: 'text' }
    },
  })
  draw(view({ initialRequest: { tab: 'files', projectId: 'web', nonce: 1 } }))
  await page.getByRole('textbox', { name: 'Branch or tag' }).fill('v1.2')
  await button('Load tree').click()
  await button('docs').click()
  // The element itself is focused and clicked, so that the focus is surely on the row that
  // vanishes when the new list arrives.
  const src = button('src').element() as HTMLElement
  src.focus()
  src.click()
  // The folder clicked last is answered first. The answer for docs comes after it and must not
  // replace the entries of src.
  folders.src.give(['src/app.ts', 'src/gone.ts', 'src/logo.png'].map(path => entry(path, 'blob')))
  folders.docs.give([entry('docs/late.md', 'blob')])
  // The pressed folder has gone with its list, and the keyboard is in the new one.
  await expect.poll(() => document.activeElement?.textContent).toBe('src/app.ts')
  await button('src/app.ts').click()
  expect(listGitLabRepositoryTree.mock.lastCall).toEqual([{ projectId: 'web', ref: 'v1.2', path: 'src' }])
  // Of the 20,000 characters 12,000 are shown.
  await expect.poll(() => host.querySelector('pre')?.textContent).toHaveLength(12_000)

  await button('src/gone.ts').click()
  await expect.element(page.getByText('src/gone.ts: Not found.')).toBeInTheDocument()
  // The failed file gives its error, but the mark of the current file stays on the one that was
  // opened before.
  expect(host.querySelector('[aria-current]')?.textContent).toBe('src/app.ts')

  await button('src/logo.png').click()
  await expect.element(page.getByText('This file holds no text.')).toBeInTheDocument()
})
