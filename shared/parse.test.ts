/*
 * Pins the sentences that `parse` makes of a schema's issues, by feeding bad patches to the real
 * ticket and team schemas.
 */
import { expect, test } from 'vitest'
import { jiraUpdateTicketInputSchema } from './jira/jiraTickets'
import { parse } from './parse'
import { teamUpdateInputSchema } from './teams/teams'

/**
 * Returns a function, since `toThrow` has to make the call itself to catch the error.
 */
const change = (patch: object) => () => parse(jiraUpdateTicketInputSchema, { ticketId: 'QM-1', patch })

test.each([
  { take: change({ title: '' }), refusal: 'The title is missing.' },
  {
    take: change({ title: 'a'.repeat(256) }),
    refusal: 'The title is too long: it may have at most 255 characters.',
  },
  { take: change({ labels: ['a b', 'c'] }), refusal: 'A label holds no blanks.' },
  { take: change({ labels: [' '] }), refusal: 'The label is missing.' },
  {
    take: change({ labels: Array(51).fill('a') }),
    refusal: 'There are too many labels: at most 50 are possible.',
  },
  {
    take: () => parse(teamUpdateInputSchema, { id: 't', patch: { activityWindowHours: 337 } }),
    refusal: 'The activity window hours must be at most 336.',
  },
  {
    take: () => parse(teamUpdateInputSchema, { id: 't', patch: { activityWindowHours: 1.5 } }),
    refusal: 'The activity window hours must be a whole number.',
  },
])('a person reads "$refusal"', ({ take, refusal }) => {
  // Given an Error, `toThrow` compares the whole message, so a further sentence for the valid
  // label "c" would fail the row.
  expect(take).toThrow(new Error(refusal))
})
