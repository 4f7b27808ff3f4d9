/*
 * Draws the radar's cards in a browser against a bridge whose answers each test sets for itself.
 * The tests cover which flags are in scope, what stands there when reading fails, and how the list
 * follows a dismissal, a refused snooze and a new pass of the radar.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { RiskFlag } from '../../../shared/insights/radar'
import { draw, host } from '../../foundation/testing/draw'
import { answerWith } from '../testing/answerWith'
import { RiskRadarCards, type RiskRadarCardsProps } from './RiskRadarCards'

/**
 * One id serves as flag id, target and title, so that a title such as "T1 is stuck" tells which
 * flag is shown.
 */
const flagOf = (targetId: string, fields: Partial<RiskFlag> = {}): RiskFlag => ({
  id: targetId,
  kind: 'stuck_ticket',
  targetId,
  title: `${targetId} is stuck`,
  evidence: { days: 9 },
  computedAt: '2027-03-07T14:12:00.000Z',
  state: 'open',
  dedupeKey: targetId,
  ...fields,
})

/**
 * The default scope is sprint S1 with tickets T1 to T4. A list in the change replaces the default
 * list as a whole.
 */
const show = (change: Partial<RiskRadarCardsProps> = {}) =>
  draw(
    <RiskRadarCards
      sprints={[{ id: 'S1' }]}
      tickets={['T1', 'T2', 'T3', 'T4'].map(id => ({ id }))}
      {...change}
    />,
  )
const shownTitles = () => [...host.querySelectorAll('.risk-flag__title')].map(title => title.textContent)

test('a card shows the flags of its Jira space, the summary only the first three', async () => {
  // T9 is outside the scope. The churn flag aims at T1, which is inside, so only its kind can keep
  // it out.
  const elsewhere = [flagOf('T9'), flagOf('T1', { id: 'churn', kind: 'churn_anomaly' })]
  const flags = [
    ...elsewhere,
    flagOf('S1', { kind: 'sprint_behind' }),
    ...['T1', 'T2', 'T3'].map(id => flagOf(id)),
  ]
  // Of these six flags S1, T1, T2 and T3 are in scope: the summary counts 4, shows 3 and offers 1
  // more.
  answerWith({ listRiskFlags: async () => flags })
  const onOpenRadar = vi.fn()
  show({ mode: 'summary', onOpenRadar })
  await expect.element(page.getByText('4 scoped flags')).toBeInTheDocument()
  expect(shownTitles()).toEqual(['S1 is stuck', 'T1 is stuck', 'T2 is stuck'])
  await page.getByRole('button', { name: 'View 1 more' }).click()
  expect(onOpenRadar).toHaveBeenCalledOnce()

  show({ sprints: [], tickets: [{ id: 'T2' }], onExplain: vi.fn() })
  await expect.element(page.getByText('Needs a look (1)')).toBeInTheDocument()
  show({ sprints: [], tickets: [] })
  await expect.element(page.getByText('No active ticket or sprint risks')).toBeInTheDocument()
})

test('a radar that could not be read does not call the space free of risks', async () => {
  answerWith({
    listRiskFlags: async () => {
      throw new Error('The radar is out.')
    },
  })
  show()
  await expect.element(page.getByText('The radar is out.')).toBeInTheDocument()
  // After a failed first read the flags are still undefined, which must not look like an empty
  // list.
  expect(host.textContent).not.toContain('No active')
})

test('a dismissed flag leaves, a refused one stays, and a pass of the radar brings the next', async () => {
  // The bridge reads this variable at each call, so a later assignment is what the next read
  // finds.
  let flags = [flagOf('T1'), flagOf('T2')]
  // Does nothing until the component subscribes; then it is the component's own listener.
  let announce: Parameters<QuartzMillBridge['onSyncStatusChanged']>[0] = () => {}
  const snoozeRiskFlag = vi.fn(async () => {
    throw new Error('locked')
  })
  answerWith({
    listRiskFlags: async () => flags,
    snoozeRiskFlag,
    dismissRiskFlag: async id => {
      flags = flags.filter(flag => flag.id !== id)
    },
    onSyncStatusChanged: listener => {
      announce = listener
      return () => {}
    },
  })
  const onExplain = vi.fn()
  show({ onExplain })
  const first = page.getByRole('listitem').first()
  await first.getByRole('button', { name: 'Explain' }).click()
  // The prompt carries the evidence as JSON. The shown text may hold neither a brace nor an
  // underscore, which rules out both the evidence and the tool names.
  expect(onExplain.mock.lastCall?.[0]).toEqual({
    prompt: expect.stringMatching(/^The risk radar flagged: T1 is stuck\.\nEvidence: \{"days":9\}\.\n.+$/),
    shown: expect.stringMatching(/^The risk radar flagged: T1 is stuck\. [^{_]+$/),
  })
  await first.getByRole('button', { name: 'Dismiss this flag' }).click()
  await expect.poll(shownTitles).toEqual(['T2 is stuck'])
  // The focused button went away with its row, so the focus has to land in the row that is left.
  await expect.element(first.getByRole('button', { name: 'Explain' })).toHaveFocus()
  const snooze = first.getByRole('button', { name: 'Snooze for 3 days' })
  await snooze.click()
  // Enabled again means that the refused change has ended.
  await expect.element(snooze).toBeEnabled()
  expect(snoozeRiskFlag).toHaveBeenCalledWith('T2', 3)
  expect(shownTitles()).toEqual(['T2 is stuck'])

  flags = [flagOf('T3'), ...flags]
  announce({ radarPassAt: '2026-03-10T08:00:00.000Z' } as never)
  // Both flags are of one kind and so of one severity, which is why T3 stays ahead as in the list.
  await expect.poll(shownTitles).toEqual(['T3 is stuck', 'T2 is stuck'])
})
