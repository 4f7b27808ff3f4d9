/*
 * Holds Jira slots open by hand to check that a workspace admits one sync of a provider until that
 * sync has settled, and that stopping work reaches what began inside it without touching other
 * workspaces or later syncs.
 */
import { expect, test } from 'vitest'
import { backgroundSignal } from '../http/background'
import { cancellable, cancelWorkspaceSyncs, withGitLabSyncSlot, withJiraSyncSlot } from './syncRegistry'
import { takeJiraSlot } from './testing/takeJiraSlot'

test('holds one sync of a provider in each workspace until it has ended, however that was', async () => {
  const [first, other] = [takeJiraSlot('a'), takeJiraSlot('b')]
  const another = () => withJiraSyncSlot('a', async () => 'done')
  await expect(another()).rejects.toThrow('A Jira sync is already running for this workspace.')
  expect(await withGitLabSyncSlot('a', async () => 'GitLab')).toBe('GitLab')

  expect(cancelWorkspaceSyncs('a')).toBe(true)
  expect([first.cancellation.cancelled, other.cancellation.cancelled]).toEqual([true, false])
  // Cancelling only raises the signal. The slot stays taken until the run itself settles, which
  // here waits for `free`.
  await expect(another()).rejects.toThrow('already running')
  await Promise.all([first.free(), other.free()])
  expect(cancelWorkspaceSyncs('a')).toBe(false)

  const failures = [
    () => {
      throw new Error('The run could not be recorded')
    },
    () => Promise.reject(new Error('Jira is down')),
  ]
  for (const fail of failures) await expect(withJiraSyncSlot('a', fail)).rejects.toThrow()
  // The loop accepts any error, "already running" included, so this result is what proves that
  // both failures gave the slot back.
  expect(await another()).toBe('done')
})

test('what is stopped takes along all that began within it, and nothing else', async () => {
  let inner: AbortSignal | undefined
  const stopped = cancellable('a', outer =>
    withJiraSyncSlot('a', async ({ signal }) => {
      outer.abort()
      inner = backgroundSignal()
      expect(inner).toBe(signal)
    }),
  )
  // The background signal belongs to the work's own call chain and must not leak to the code that
  // started it.
  expect(backgroundSignal()).toBeUndefined()
  await stopped
  expect(inner?.aborted).toBe(true)
  await withJiraSyncSlot('a', async ({ cancelled }) => expect(cancelled).toBe(false))
})
