/*
 * Checks in a real browser page that progress records pushed from outside reach the banner through
 * the hook, and that the logo markup is recoloured. The first test replaces the bridge on window,
 * keeps the listener that the view registers and calls it with changed copies of one record. Its
 * steps build on each other, as each push replaces what the last one showed.
 */
import { flushSync } from 'react-dom'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { buildLongTaskProgress, type LongTaskProgress } from '../../../shared/sync/longTasks'
import { draw, host } from '../testing/draw'
import { LongTaskProgressBanner } from './LongTaskProgressBanner'
import { themedLogoMarkup } from './QuartzMillLogo'
import { useLongTaskProgress } from './useLongTaskProgress'

const record = {
  taskId: 'embeddings:backfill',
  title: 'Semantic index',
  message: 'Embedding',
  current: 1742,
  total: 2810,
}

/**
 * The smallest owner of the hook: a banner while there is progress, otherwise a line of text that
 * the test can look for.
 */
function View() {
  const { progress, clearProgress } = useLongTaskProgress('embeddings:backfill')
  return progress ? (
    <LongTaskProgressBanner
      progress={progress}
      onCancel={() => {}}
      onDismiss={progress.phase === 'running' ? undefined : clearProgress}
    />
  ) : (
    <p>Nothing runs</p>
  )
}

test('a view shows the latest progress of its own task until it is dismissed', async () => {
  let push: (record: LongTaskProgress) => void = () => {}
  // Has to be in place before draw, as the view registers its listener through it.
  Object.defineProperty(window, 'quartzMill', {
    configurable: true,
    value: {
      onLongTaskProgress(listener: typeof push) {
        push = listener
        return () => {}
      },
    },
  })
  draw(<View />)
  const text = () => host.textContent
  // flushSync makes React render the pushed record before the next line reads the text.
  const send = (change: Partial<typeof record> & { phase?: LongTaskProgress['phase']; detail?: string }) =>
    flushSync(() => push(buildLongTaskProgress({ ...record, ...change })))

  // Another task's id, so the view must stay as it was.
  send({ taskId: 'gitlab:repairIncompleteCommits' })
  expect(text()).toBe('Nothing runs')
  send({})
  // 1742 of 2810 is 61.99 percent, shown as 62. The text runs together because textContent puts
  // nothing between elements.
  expect(text()).toBe('Semantic indexEmbedding1,742 / 2,81062%Stop')
  // A total of 0 must not break the percentage: a cancelled task with 0 of 0 reads 100%, and its
  // phase adds no closing word.
  send({ current: 0, total: 0, phase: 'cancelled' })
  expect(text()).toBe('Semantic indexEmbedding0 / 0100%Dismiss')
  send({ current: 0, total: 1, phase: 'error', message: 'OpenRouter refused the key.', detail: '3 failed' })
  expect(text()).toBe('Semantic indexOpenRouter refused the key.0 / 13 failedFailed0%Dismiss')

  await page.getByRole('button', { name: 'Dismiss' }).click()
  expect(text()).toBe('Nothing runs')
})

test('the wordmark takes the colour of the text around it', () => {
  // The XML declaration in front shows that the fill lands in the svg tag, not at the start of the
  // string.
  const plain = '<?xml version="1.0"?><svg viewBox="0 0 1 1"><path/></svg>'
  const themed = '<?xml version="1.0"?><svg fill="currentColor" viewBox="0 0 1 1"><path/></svg>'
  expect([themedLogoMarkup(plain), themedLogoMarkup(themed)]).toEqual([themed, themed])
})
