/*
 * Tests workspaces from the stored row up to the question which one is active. Each test starts on
 * a newly opened store. The later tests cover the two places that hold the active workspace: the
 * one shown, which is shared, and the one that belongs to a running request.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Db } from '../database'
import { openTestStore, reopenTestStore } from '../testing/openTestStore'
import { getActiveWorkspaceId, requireActiveWorkspace } from './activeWorkspace'
import { deleteWorkspaceFromDb } from './deleteWorkspaceFromDb'
import { getAppPreferencesFromDb, saveAppPreferencesToDb, saveWorkspacePreferencesToDb } from './preferences'
import { inActiveWorkspace, peekActiveWorkspaceId, setActiveWorkspaceId } from './workspaceContext'
import {
  createWorkspaceInDb,
  getWorkspaceFromDb,
  listWorkspacesFromDb,
  slugifyWorkspaceName,
  updateWorkspaceInDb,
} from './workspaces'

let database: Db
beforeEach(() => {
  database = openTestStore()
})

// A run of other characters becomes one dash, so 'é ' in 'café ops' gives 'caf-ops'. A name
// without any usable character leaves nothing, and the fallback word steps in.
test.each([
  ['  Q3 Roadmap!! ', 'q3-roadmap'],
  ['Café Ops', 'caf-ops'],
  ['日本', 'workspace'],
])('the slug of "%s" is %s', (name, slug) => expect(slugifyWorkspaceName(name)).toBe(slug))

test('creates, changes and deletes workspaces', () => {
  const mobile = createWorkspaceInDb(database, ' Mobile Team ', { icon: '\u{1F680}' })
  expect(mobile).toMatchObject({
    name: 'Mobile Team',
    slug: `mobile-team-${mobile.id.slice(0, 8)}`,
    icon: 'rocket',
    sortOrder: 1,
  })
  // The table of emoji has the wrench with its variation selector; without it the text is unknown,
  // and no icon is stored.
  expect(createWorkspaceInDb(database, 'alpha', { icon: '\u{1F6E0}' }).icon).toBeUndefined()
  // With equal sort orders the name decides, and capitals come before small letters, which puts
  // 'alpha' last.
  database.exec('UPDATE quartzmill_workspaces SET sort_order = 0')
  expect(listWorkspacesFromDb(database).map(({ name }) => name)).toEqual(['Default', 'Mobile Team', 'alpha'])

  const { id } = mobile
  expect(updateWorkspaceInDb(database, id, { icon: 'home' })).toMatchObject({
    icon: 'home',
    slug: mobile.slug,
  })
  expect(updateWorkspaceInDb(database, id, { name: ' ' })).toMatchObject({
    name: 'Mobile Team',
    icon: 'home',
  })
  expect(updateWorkspaceInDb(database, id, { icon: null })?.icon).toBeUndefined()
  // The slug ends in the first eight characters of the id, and 'default' has just seven, so it
  // appears whole.
  expect(updateWorkspaceInDb(database, 'default', { name: 'Home' })?.slug).toBe('home-default')
  expect(updateWorkspaceInDb(database, 'gone', { name: 'Home' })).toBeUndefined()

  saveWorkspacePreferencesToDb(id, { theme: 'chaos' })
  deleteWorkspaceFromDb(database, id)
  expect(getWorkspaceFromDb(id, database)).toBeUndefined()
  expect(
    database.prepare('SELECT 1 FROM user_preferences WHERE key = ?').get(`workspace:${id}`),
  ).toBeUndefined()
})

test('the workspace that was active last is active after a start, even when it is gone', () => {
  saveAppPreferencesToDb({ ...getAppPreferencesFromDb(), lastActiveWorkspaceId: 'gone' })
  // Opening the store again reads the last active workspace from the row; nothing checks there
  // that it exists. `requireActiveWorkspace` looks for it and falls back to the default.
  reopenTestStore()
  expect(getActiveWorkspaceId()).toBe('gone')
  expect(requireActiveWorkspace().id).toBe('default')
})

test('a request stays in the workspace that it began in, unless it switches itself', async () => {
  setActiveWorkspaceId('a')
  let switched = () => {}
  const waiting = new Promise<void>(resolve => {
    switched = resolve
  })
  // An async function runs at once up to its first await, so both requests have their scope, and
  // the second has switched, before `switched` lets them go on.
  const slow = inActiveWorkspace(async () => {
    await waiting
    return getActiveWorkspaceId()
  })
  const switching = inActiveWorkspace(async () => {
    setActiveWorkspaceId('b')
    await waiting
    return getActiveWorkspaceId()
  })
  expect(peekActiveWorkspaceId()).toBe('b')
  switched()
  expect(await slow).toBe('a')
  expect(await switching).toBe('b')
  // Outside of a request the shown workspace counts, and the switch to 'b' changed that too.
  expect(getActiveWorkspaceId()).toBe('b')
})
