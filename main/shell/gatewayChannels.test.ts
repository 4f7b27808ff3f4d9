/*
 * Sends requests through `ask` and checks both the replies and what the calling window is told.
 * Before each test the store is opened anew, so no connection carries over from one test to the
 * next. The window from `testWindow` gathers its events in `told`, which the long-task tests read
 * afterwards.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openrouterRequests } from '../../shared/assistant/openrouter'
import { semanticRequests } from '../../shared/assistant/semantic'
import { confluenceRequests } from '../../shared/confluence/confluence'
import { jiraRequests } from '../../shared/jira/jira'
import type { Request } from '../../shared/request'
import { buildLongTaskProgress, longTaskIds } from '../../shared/sync/longTasks'
import { syncRequests } from '../../shared/sync/sync'
import { openTestGateway } from '../../test/gateway/openTestGateway'
import { openTestStore } from '../store/testing/openTestStore'
import { setActiveWorkspaceId } from '../store/workspaces/workspaceContext'
import { runLongTask } from './requests/runLongTask'
import { ask, testWindow } from './testing'

const { openrouterConnect, openrouterDisconnect, openrouterListModels } = openrouterRequests

// `void` discards the returned value, because Vitest would run a function returned from here as a
// cleanup.
beforeEach(() => void openTestStore())

// The order carries the meaning: a refused key must leave nothing connected, so listing still
// fails after it, and disconnecting must lead back to that same failure.
test('the gateway is there from its connection to its end', async () => {
  const { apiKey } = await openTestGateway()
  await expect(ask(openrouterConnect, { apiKey: 'sk-or-wrong' })).rejects.toThrow('rejected the API key')
  await expect(ask(openrouterListModels)).rejects.toThrow('Connect OpenRouter before listing models.')
  const connection = await ask(openrouterConnect, { apiKey })
  expect(connection).toMatchObject({
    providerId: 'openrouter',
    displayName: 'OpenRouter',
    status: 'connected',
  })
  // Searching the serialized reply finds the key at whatever depth it might sit.
  expect(JSON.stringify(connection)).not.toContain(apiKey)
  expect((await ask(openrouterListModels)).map(({ displayName }) => displayName)).toContain(
    'Demo: All-rounder',
  )
  await ask(openrouterDisconnect)
  await expect(ask(openrouterListModels)).rejects.toThrow('Connect OpenRouter before listing models.')
})

// The failure has to arrive twice, as the rejected request and as the banner. `toEqual` on the
// whole list also proves that no other event came before or after it.
test('a semantic index that can not be built says so in its banner', async () => {
  const window = testWindow()
  const message = 'Connect OpenRouter before building the semantic index.'
  await expect(ask(semanticRequests.embeddingsBackfill, undefined, window)).rejects.toThrow(message)
  expect(window.told).toEqual([
    {
      channel: 'longTask:progress',
      payload: {
        taskId: 'embeddings:backfill',
        title: 'Semantic index',
        message,
        phase: 'error',
        current: 0,
        total: 1,
        percent: 0,
      },
    },
  ])
})

test("a task's banner names nothing of a client whose workspace is no longer shown", async () => {
  const window = testWindow()
  const taskId = longTaskIds.semanticIndex
  const progress = buildLongTaskProgress({ taskId, title: '', message: 'Their page', current: 1, total: 2 })
  await runLongTask(taskId, window, '', async show => {
    show(progress)
    // The switch falls between two identical calls of `show`, so only the workspace can explain
    // why one event arrives and not two.
    setActiveWorkspaceId('another-client')
    show(progress)
  })
  expect(window.told).toHaveLength(1)
})

test.each([
  { name: '"Sync now"', entry: syncRequests.syncNow },
  { name: 'a Jira sync that fails', entry: jiraRequests.jiraSync },
  { name: 'a refresh of the pages that fails', entry: confluenceRequests.confluenceRefreshDocs },
])('$name is followed by a look at what to embed', async ({ entry }) => {
  const timer = vi.spyOn(globalThis, 'setTimeout')
  // The outcome is of no interest here: the timer has to be set even when the request is rejected.
  await ask<Request>(entry).catch(() => {})
  expect(timer).toHaveBeenCalledWith(expect.any(Function), 2000)
  timer.mockRestore()
})
