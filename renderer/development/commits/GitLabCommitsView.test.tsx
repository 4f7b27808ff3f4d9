/*
 * Tests the commits view in a real page: choosing, searching, filtering by author, repairing, and
 * what is shown when a call fails. The answers are set before the view is drawn, since it reads
 * its commits on opening. What the view reports about the chosen commit is read from the
 * onCommitInspect mock that show returns. Calling show again passes new props with a new mock.
 */
import '../../foundation/look/index.css'
import type { ComponentProps } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { CommitDiffFile } from '../../../shared/gitlab/gitlabCommits'
import { draw, host } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { answerWith, commitOf, projectOf } from '../testing/answerWith'
import { GitLabCommitsView } from './GitLabCommitsView'

/**
 * One repository is selected and one is not, so the list is expected to ask for 'api' alone.
 */
const projects = [projectOf('api', { selected: true }), projectOf('web')]

function show(fields: Partial<ComponentProps<typeof GitLabCommitsView>> = {}) {
  const onCommitInspect = vi.fn()
  host.style.height = '600px'
  draw(
    <GitLabCommitsView
      gitlabConnected
      jiraConnected
      projects={projects}
      onCommitInspect={onCommitInspect}
      {...fields}
    />,
  )
  return onCommitInspect
}

const row = (name: string) => page.getByRole('button', { name })

// Both diffs are held open, and the earlier one is answered last, so an answer that is no longer
// wanted would have its chance to overwrite the newer commit.
test('of two commits clicked quickly the second stays, with its own diff', async () => {
  const diffs = { aaa: heldAnswer<CommitDiffFile[]>(), bbb: heldAnswer<CommitDiffFile[]>() }
  const commits = [commitOf('aaa'), commitOf('bbb')]
  answerWith({
    listGitLabCommits: async () => commits,
    getGitLabCommitDiff: (_, sha) => diffs[sha as 'aaa' | 'bbb'].answer,
  })
  const onCommitInspect = show()
  await row('Change aaa').click()
  await row('Change bbb').click()
  // The text that Electron puts before an error from the main process must not reach the reader.
  // What is left is 'GitLab is out of reach.'
  diffs.bbb.fail(
    new Error("Error invoking remote method 'gitlab:getCommitDiff': Error: GitLab is out of reach."),
  )
  diffs.aaa.give([{ newPath: 'late', diff: '' }])
  // Two reports come from the clicks and the third from the failure of bbb. The late diff of aaa
  // adds none.
  await expect.poll(() => onCommitInspect.mock.calls.length).toBe(3)
  expect(onCommitInspect).toHaveBeenLastCalledWith({
    commit: commits[1],
    diff: [],
    diffState: 'idle',
    diffFailure: 'GitLab is out of reach.',
  })
})

// Tab must skip the row below and the links, and Shift+Tab must come back to the chosen row and
// not to the first or last one.
test('the keyboard goes from the chosen commit to its changes, not through all the others', async () => {
  answerWith({
    listGitLabCommits: async () => ['aaa', 'bbb', 'ccc'].map(sha => commitOf(sha)),
    getGitLabCommitDiff: async () => [],
  })
  show({ inspectorPanel: <button type="button">Ask AI</button> })
  await row('Change bbb').click()
  const reached: unknown[] = []
  for (const keys of ['{Tab}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(keys)
    reached.push(document.activeElement?.textContent)
  }
  expect(reached).toEqual(['Ask AI', expect.stringContaining('Change bbb')])
})

// In the first case the search has capital letters and is shorter than the sha, and the match
// stands second in the list, yet it is the one that opens. With 'ledger' a single find opens by
// itself, but two finds leave the choice to the reader.
test.each([
  { name: 'by its sha', search: 'ABC1234', found: ['f00', 'abc12345'], inspected: 'abc12345' },
  { name: 'as the only one found', search: 'ledger', found: ['f00'], inspected: 'f00' },
  { name: 'not among several', search: 'ledger', found: ['f00', 'f01'], inspected: undefined },
])('a commit that was searched for opens $name', async ({ search, found, inspected }) => {
  const searchGitLabCommits = vi.fn(async () => found.map(sha => commitOf(sha)))
  answerWith({ searchGitLabCommits, getGitLabCommitDiff: async () => [] })
  const onCommitInspect = show({ initialSearch: search, scopedProjectId: 'api' })
  await expect.element(row(`Change ${found[0]}`)).toBeInTheDocument()
  // One search is enough on opening: neither the initial project nor the found commit may set off
  // another.
  expect(searchGitLabCommits.mock.calls).toEqual([[search, 80, undefined]])
  // Where nothing should open there is no first report, and the optional chain gives undefined.
  await expect.poll(() => onCommitInspect.mock.calls[0]?.[0].commit.id).toBe(inspected)
})

test('what a sync brought appears in the open list', async () => {
  const commits = [commitOf('aaa')]
  // Each read gets a copy, so the commit pushed later can't slip into a list that was already
  // handed out.
  answerWith({ listGitLabCommits: async () => [...commits] })
  show()
  await expect.element(row('Change aaa')).toBeInTheDocument()
  commits.push(commitOf('bbb'))
  // The projects are equal but come in a new array, as after a sync. That alone has to make the
  // view read its commits again.
  show({ projects: [...projects] })
  await expect.element(row('Change bbb')).toBeInTheDocument()
})

test.each([
  { failing: 'listGitLabCommits', search: '' },
  { failing: 'searchGitLabCommits', search: 'ledger' },
])('$failing that fails says so, and not that there are no commits', async ({ failing, search }) => {
  answerWith({
    listGitLabCommits: async () => [commitOf('aaa')],
    // The computed key comes last, so in the first case it replaces the working listGitLabCommits
    // above it.
    [failing]: () => Promise.reject(new Error('The disk is full.')),
  })
  show()
  // An empty search leaves the view with the plain list, and 'ledger' makes it search. So each
  // case reaches the call that fails.
  await page.getByPlaceholder('Search commits').fill(search)
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.')
  expect(document.querySelector('.qm-empty')).toBeNull()
})

// 'Priya' isn't among the stored authors, and her list is empty. The view then drops the author
// and asks again, which is why the last call has no author in it.
test('an author without commits here gives way to all authors', async () => {
  const listGitLabCommits = vi.fn(async ({ authorName }) => (authorName ? [] : [commitOf('aaa')]))
  answerWith({ listGitLabCommits, listGitLabCommitAuthors: async () => ['Ines'] })
  show({ initialAuthor: 'Priya' })
  await expect.element(row('Change aaa')).toBeInTheDocument()
  expect(listGitLabCommits.mock.lastCall).toEqual([{ projectIds: ['api'], limit: 2000 }])
})

test('incomplete commits can be repaired, and the list is read again', async () => {
  // The first count is read on opening and the second after the repair: 1300 less the 50 repaired
  // leaves 1250.
  const counts = [1300, 1250]
  const listGitLabCommits = vi.fn(async () => [])
  answerWith({
    listGitLabCommits,
    getGitLabIncompleteCommitsStats: async () => ({ count: counts.shift() ?? 0 }),
    repairGitLabIncompleteCommits: async () => ({
      incompleteBefore: 1300,
      repaired: 50,
      removed: 0,
      remaining: 1250,
    }),
  })
  show()
  await page.getByRole('button', { name: 'Repair from GitLab' }).click()
  const outcome = `Repaired 50 of 1300 incomplete commits. ${(1250).toLocaleString()} still incomplete`
  await expect.element(page.getByText(outcome)).toBeInTheDocument()
  // Once on opening and once after the repair.
  expect(listGitLabCommits).toHaveBeenCalledTimes(2)
})

// 'Ines Carvalho' isn't among the stored author names either, but here a user id comes with the
// name. The choice therefore stays, and the commits are asked for by the id, whatever name each of
// them carries.
test('of a person whom another screen knows, the commits under all of their names are listed', async () => {
  const listGitLabCommits = vi.fn(async () => [commitOf('aaa', { authorName: 'ines.c' }), commitOf('bbb')])
  answerWith({ listGitLabCommits, listGitLabCommitAuthors: async () => ['Bo', 'Ines', 'ines.c'] })
  show({ initialAuthor: 'Ines Carvalho', initialAuthorUserId: 'u1' })
  await expect.element(row('Change aaa')).toBeInTheDocument()
  await expect.element(row('Change bbb')).toBeInTheDocument()
  expect(listGitLabCommits).toHaveBeenLastCalledWith(expect.objectContaining({ authorUserIds: ['u1'] }))
  await expect.element(page.getByRole('combobox', { name: 'Author' })).toHaveTextContent('Ines Carvalho')
})
