import { expect, test } from 'vitest'
import {
  activeGitLabSyncSignal,
  activeJiraSyncSignal,
  beginGitLabSync,
  beginJiraSync,
  cancelJiraSync,
  cancelWorkspaceSyncs,
  endGitLabSync,
  endJiraSync,
  registerActiveWorkspaceIdProvider,
  withJiraSyncSlot,
} from './syncRegistry'

test('holds one sync of a provider in each workspace until its owner ends it', () => {
  const first = beginJiraSync('a')
  beginJiraSync('b')
  beginGitLabSync('a')
  expect(() => beginJiraSync('a')).toThrow('A Jira sync is already running for this workspace.')
  expect(() => beginGitLabSync('a')).toThrow('A GitLab sync is already running for this workspace.')

  expect(cancelJiraSync('a')).toBe(true)
  expect(first).toMatchObject({ cancelled: true, signal: { aborted: true } })
  expect(() => beginJiraSync('a')).toThrow('already running')
  endJiraSync('a')
  expect(cancelJiraSync('a')).toBe(false)
  expect(beginJiraSync('a')).toMatchObject({ cancelled: false, signal: { aborted: false } })
  for (const workspaceId of ['a', 'b']) endJiraSync(workspaceId)
  endGitLabSync('a')
})

test('lends requests the signal of the sync of their own workspace', () => {
  const jira = beginJiraSync('a')
  const gitlab = beginGitLabSync('a')
  expect(activeJiraSyncSignal()).toBeUndefined()
  registerActiveWorkspaceIdProvider(() => {
    throw new Error('The database is locked')
  })
  expect(activeJiraSyncSignal()).toBeUndefined()
  registerActiveWorkspaceIdProvider(() => 'b')
  expect(activeJiraSyncSignal()).toBeUndefined()
  registerActiveWorkspaceIdProvider(() => 'a')
  expect([activeJiraSyncSignal(), activeGitLabSyncSignal()]).toEqual([jira.signal, gitlab.signal])
  cancelWorkspaceSyncs('a')
  expect([jira.signal.aborted, gitlab.signal.aborted]).toEqual([true, true])
})

test('frees the slot whatever fails while it is held', async () => {
  const syncs = [
    () => {
      throw new Error('The run could not be recorded')
    },
    () => Promise.reject(new Error('Jira is down')),
    async () => 'done',
  ]
  const ends = []
  for (const sync of syncs) ends.push(await withJiraSyncSlot('c', sync).catch(error => error.message))
  expect(ends).toEqual(['The run could not be recorded', 'Jira is down', 'done'])
})
