/*
 * Builds the whole demo for a fixed present moment and checks that it holds together: texts are
 * well formed, times run forward, and each ticket key named in an issue, a page or the code
 * belongs to an issue that exists.
 */
import { expect, test } from 'vitest'
import { checkStorage } from '../atlassian/confluence/checkStorage'
import { Dice } from '../atlassian/dice'
import { checkDocument } from '../atlassian/documents/checkDocument'
import { repositories } from './code'
import { demoSite } from './data'
import { planCommits } from './planCommits'

// A Monday morning and a late Saturday evening in UTC, so the story is also told from outside
// working hours.
test.each(['2026-03-02T07:05:00.000Z', '2026-06-13T22:30:00.000Z'])(
  'the demo tells a sound story at %s',
  when => {
    const { issues, pages } = demoSite({ now: Date.parse(when) })
    for (const { description, comments, created, histories, updated } of issues) {
      for (const text of [description, ...comments.map(({ body }) => body)]) checkDocument(text, 'text')
      // ISO times of one format sort as text in the order of time, so a plain sort is enough.
      // Ending with the present moment also proves that nothing lies in the future.
      const times = [created, ...histories.map(history => history.created), updated, when]
      expect(times).toEqual(times.toSorted())
    }
    for (const { body } of pages) checkStorage(body)

    const keys = new Set(issues.map(({ key }) => key))
    const named = JSON.stringify([issues, pages]).match(/\b(PAS|QUAY|TIDE|HELP)-\d+/g) ?? []
    expect(named.filter(key => !keys.has(key))).toEqual([])
    for (const { work, keeper } of repositories) {
      const plan = planCommits({ work, keeper, issues, now: Date.parse(when), dice: new Dice(7) })
      expect(work.map(({ ticket }) => ticket).filter(key => key !== 'start' && !keys.has(key))).toEqual([])
      expect(Date.parse(plan.commits.at(-1)!.committedAt!)).toBeLessThan(Date.parse(when))
    }
  },
)
