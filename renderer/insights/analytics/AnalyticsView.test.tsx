/*
 * Draws the analytics view in a browser page over a faked bridge, and checks which questions it
 * sends, which answer it keeps and where clicks lead. A test calls answer before show, because
 * drawing the view already sends its questions. show lays its change over shared inputs, so
 * calling it again in one test stands for a parent that passes new props.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { AnalyticsQueryResult } from '../../../shared/insights/analytics'
import type { Project } from '../../../shared/jira/jiraProjects'
import { draw, host } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { sampleAnalytics, samplePulse } from '../../gallery/sampleInsights'
import { answerWith } from '../testing/answerWith'
import { AnalyticsView, type AnalyticsViewProps } from './AnalyticsView'

beforeEach(async () => {
  // The tests share one host element, so its size and layout are set anew before each.
  await page.viewport(1100, 800)
  host.style.cssText = 'display: flex; height: 100%'
})

const synced = new Date().toISOString()
const inputs: AnalyticsViewProps = {
  jiraConnected: true,
  gitlabConnected: true,
  jiraProjects: samplePulse.map(
    ({ projectId, key, name }) => ({ id: projectId, key, name, selected: true }) as Project,
  ),
  gitlabProjects: ['api', 'web'].map(id => ({ id, pathWithNamespace: id, selected: true }) as GitLabProject),
  sprints: [],
  jiraLastSyncedAt: synced,
  gitlabLastSyncedAt: synced,
}
/**
 * Props that a call leaves out fall back to inputs, not to those of the call before, which is why
 * later calls repeat activeJiraSpaceId.
 */
const show = (change: Partial<AnalyticsViewProps> = {}) => draw(<AnalyticsView {...inputs} {...change} />)

/**
 * Puts the three bridge methods in place and hands back their mocks, so that a test can count
 * calls or change the next answer. Without an argument, each question gets sampleAnalytics.
 */
function answer(query: QuartzMillBridge['queryAnalytics'] = async () => sampleAnalytics) {
  const queryAnalytics = vi.fn(query)
  const getPortfolioPulse = vi.fn(async () => samplePulse)
  const backfillAnalyticsCommitStats = vi.fn(async () => ({ updated: 1, skipped: 0, failed: 0 }))
  answerWith({ queryAnalytics, getPortfolioPulse, backfillAnalyticsCommitStats })
  return { queryAnalytics, getPortfolioPulse, backfillAnalyticsCommitStats }
}
/**
 * Differs from the sample only in its commit figures, so the number on screen tells which answer
 * is shown.
 */
const commits = (current: number): AnalyticsQueryResult => ({
  ...sampleAnalytics,
  summary: { ...sampleAnalytics.summary, commits: { current, previous: 0, delta: 0, trend: 'flat' } },
})
async function chooseTime(label: string) {
  await page.getByRole('combobox', { name: 'Time' }).click()
  await page.getByRole('option', { name: label }).click()
}

test('one question is sent for a burst of changes, and another after a sync', async () => {
  const { queryAnalytics, getPortfolioPulse } = answer()
  show({ activeJiraSpaceId: 'pay' })
  show({ activeJiraSpaceId: 'risk' })
  await expect.element(page.getByText('Delivery forecast')).toBeInTheDocument()
  // Comparing the whole list of calls shows two things at once: one question went out, and it
  // named the later space. The question for pay was never sent.
  expect(queryAnalytics.mock.calls).toEqual([[{ timeScope: '7d', jiraProjectIds: ['risk'] }]])
  // One figure can't be compared, since the earlier commits haven't all been read.
  await expect.element(page.getByText('No earlier figures yet')).toBeInTheDocument()
  // The cards follow the scope of the question, so with risk chosen only its card is left.
  expect(host.querySelectorAll('.pulse-card')).toHaveLength(1)

  // The added second makes sure that this time differs from synced. The view joins the sync times
  // into the text it hands to useAnalytics, and the new text brings the second question.
  show({ activeJiraSpaceId: 'risk', jiraLastSyncedAt: new Date(Date.now() + 1000).toISOString() })
  await expect.poll(() => queryAnalytics.mock.calls.length).toBe(2)
  // The pulse depends on the sync times and not on the space: one call for the first drawing, one
  // for the sync.
  expect(getPortfolioPulse).toHaveBeenCalledTimes(2)
})

test('the newest question keeps its answer, however late an earlier one comes', async () => {
  const slow = heldAnswer<AnalyticsQueryResult>()
  // The 7d question hangs until slow.give is called, while any other range is answered at once
  // with 222.
  answer(({ timeScope } = { timeScope: '7d' }) =>
    timeScope === '7d' ? slow.answer : Promise.resolve(commits(222)),
  )
  show()
  await expect.element(page.getByText('Loading…')).toBeInTheDocument()
  await chooseTime('Last 30 days')
  await expect.element(page.getByText('222', { exact: true })).toBeInTheDocument()
  // The older answer comes in when the newer one is already on screen. If it were taken, 222 would
  // turn into 111.
  slow.give(commits(111))
  await slow.answer
  await expect.element(page.getByText('222', { exact: true })).toBeInTheDocument()
  expect(host.textContent).not.toContain('Loading')
})

test('a question that fails says why, beside the last answer', async () => {
  const { queryAnalytics } = answer()
  show()
  await expect.element(page.getByText('Delivery forecast')).toBeInTheDocument()
  // Only the next call fails, so the first answer must be on screen before this line. Otherwise
  // the opening question would use up the failure.
  queryAnalytics.mockRejectedValueOnce(new Error('The store is locked.'))
  await chooseTime('Last 90 days')
  await expect.element(page.getByRole('alert')).toHaveTextContent('The store is locked.')
  expect(host.textContent).toContain('Delivery forecast')
})

test('a range that begins before what was read says so', async () => {
  const [commitsKnownSince, ticketsKnownSince] = ['2026-07-04T12:00:00.000Z', '2026-07-06T12:00:00.000Z']
  answer(async () => ({ ...sampleAnalytics, commitsKnownSince, ticketsKnownSince }))
  show()
  await expect
    .element(page.getByText('Figures begin on Jul 4, 2026 for commits and on Jul 6, 2026 for tickets.'))
    .toBeInTheDocument()
})

test('missing line counts are read for the one repository that is asked about, then the question is sent again', async () => {
  const { queryAnalytics, backfillAnalyticsCommitStats } = answer()
  show({ gitlabProjects: inputs.gitlabProjects })
  const refresh = page.getByRole('button', { name: 'Refresh stats' })
  await refresh.click()
  // With both repositories in scope there is no single one to name, so the id is undefined.
  expect(backfillAnalyticsCommitStats).toHaveBeenLastCalledWith({ gitlabProjectId: undefined })
  await expect.poll(() => queryAnalytics.mock.calls.length).toBe(2)

  await page.getByRole('group', { name: 'Repos' }).getByRole('button').click()
  // Both repositories start out chosen, so this click takes web away and leaves api as the only
  // one, whose id the next refresh then names.
  await page.getByRole('menuitemcheckbox', { name: 'web' }).click()
  await userEvent.keyboard('{Escape}')
  await refresh.click()
  expect(backfillAnalyticsCommitStats).toHaveBeenLastCalledWith({ gitlabProjectId: 'api' })
})

test('a person leads to their commits or tickets, and a space to its own figures', async () => {
  const { queryAnalytics } = answer()
  const onOpenCommitsByAuthor = vi.fn()
  const onOpenTasksByAssignee = vi.fn()
  show({ onOpenCommitsByAuthor, onOpenTasksByAssignee })
  await page.getByRole('tab', { name: 'Leaderboard' }).click()
  const person = (board: string) =>
    page.getByRole('region', { name: board }).getByRole('button', { name: 'Ines' })
  // The board's name decides where the same person leads: a commits section opens commits, the
  // tickets section opens tasks.
  await person('Commits per day').click()
  await person('Tickets completed').click()
  expect(onOpenCommitsByAuthor).toHaveBeenCalledWith('Ines Carvalho', undefined)
  expect(onOpenTasksByAssignee).toHaveBeenCalledWith({ id: 'Ines Carvalho', displayName: 'Ines Carvalho' })

  // A name matches on a part of the text by default, so exact keeps out buttons whose longer name
  // contains the word.
  await page.getByRole('button', { name: 'Spaces', exact: true }).click()
  await page.getByRole('button', { name: 'RISK' }).click()
  await expect.element(page.getByText('Delivery forecast')).toBeInTheDocument()
  // The question goes out some time after the click, hence the poll on the latest call.
  await expect.poll(() => queryAnalytics.mock.lastCall?.[0]?.jiraProjectIds).toEqual(['risk'])

  // The leaderboard still shows the list from which the space was chosen.
  await page.getByRole('tab', { name: 'Leaderboard' }).click()
  await expect.element(page.getByRole('button', { name: 'RISK Fraud' })).toBeInTheDocument()
})

test("a space's concern is its gravest, wherever it stands among the gaps", async () => {
  // toReversed makes a copy, so the sample that the other tests share keeps its order.
  answer(async () => ({ ...sampleAnalytics, realityGaps: sampleAnalytics.realityGaps.toReversed() }))
  show()
  await page.getByRole('tab', { name: 'Leaderboard' }).click()
  await page.getByRole('button', { name: 'Spaces', exact: true }).click()
  await expect
    .element(page.getByRole('row', { name: 'PAY' }))
    .toHaveTextContent('PAY-1452 marked Done with no linked code')
})

test('the keyboard reads a chart day by day', async () => {
  answer()
  show()
  const chart = page.getByRole('slider', { name: 'Commits per day per-day trend' })
  await expect.element(chart).toBeInTheDocument()
  ;(chart.element() as HTMLElement).focus()
  await userEvent.keyboard('{ArrowLeft}')
  // Only the end of the text is checked, the value after the colon, so the wording of the day is
  // left open.
  await expect.element(chart).toHaveAttribute('aria-valuetext', expect.stringMatching(/: 46$/))
})
