/*
 * Checks which sprint is picked as the current one, with a fixed time in place of the clock so
 * that results don't depend on the day of the run.
 */
import { expect, test } from 'vitest'
import type { Sprint } from '../../shared/jira/jiraProjects'
import { pickActiveSprint } from './activeSprint'

const NOW = Date.parse('2026-03-10T12:00:00.000Z')
/**
 * Fills only the fields that the choice reads, hence the cast.
 */
const sprint = (name: string, state: Sprint['state'], startsAt?: string, endsAt?: string) =>
  ({ name, state, startsAt, endsAt }) as Sprint

const future = sprint('next', 'future', '2026-03-20')
/**
 * Still marked active, but it ended the day before NOW, so it must not be picked.
 */
const overdue = sprint('overdue', 'active', '2026-02-20', '2026-03-09')

test.each([
  {
    name: 'the running sprint that started last',
    sprints: [sprint('old', 'active', '2026-03-02'), sprint('new', 'active', '2026-03-09'), future],
    picked: 'new',
  },
  { name: 'the next sprint when the active one is over', sprints: [overdue, future], picked: 'next' },
  {
    name: 'a dated future sprint before an undated one',
    sprints: [sprint('someday', 'future'), future],
    picked: 'next',
  },
  { name: 'none when all are over', sprints: [overdue, sprint('done', 'closed')], picked: undefined },
])('picks $name', ({ sprints, picked }) => {
  expect(pickActiveSprint(sprints, NOW)?.name).toBe(picked)
})
