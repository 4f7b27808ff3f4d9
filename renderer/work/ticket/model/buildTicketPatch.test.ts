/*
 * Checks which changes are sent to Jira for given field contents, and how typed labels are split.
 * The first table calls buildTicketPatch directly; the other tests go through startEdits and
 * patchOf, as the editor does.
 */
import { expect, test } from 'vitest'
import { UNASSIGNED_ASSIGNEE_ID } from '../../../model/assignees'
import { sampleTicket } from '../../../model/testing/sampleTicket'
import { buildTicketPatch, parseLabels } from './buildTicketPatch'
import { patchOf, startEdits } from './ticketEdits'

const ticket = sampleTicket({
  key: 'PAY-1',
  title: 'Refund twice',
  description: { format: 'markdown', body: 'Steps' },
  labels: ['refunds', 'ledger'],
})

// Labels are compared in order, so swapping them is a change, while blanks, empty parts and
// repeats are not. An emptied title is sent as '', whereas an empty choice is left out.
test.each([
  { fields: {}, patch: {} },
  { fields: { title: '  Refund twice ' }, patch: {} },
  { fields: { title: ' ' }, patch: { title: '' } },
  { fields: { description: 'Steps\n' }, patch: { description: 'Steps\n' } },
  { fields: { labels: 'ledger, refunds' }, patch: { labels: ['ledger', 'refunds'] } },
  { fields: { labels: ' refunds,, ledger,refunds ' }, patch: {} },
  { fields: { labels: '' }, patch: { labels: [] } },
  { fields: { assigneeId: UNASSIGNED_ASSIGNEE_ID }, patch: { assigneeId: null } },
  {
    fields: { priorityId: '2', assigneeId: 'ines', transitionId: '31' },
    patch: { priorityId: '2', assigneeId: 'ines', transitionId: '31' },
  },
])('$fields is sent as $patch', ({ fields, patch }) => {
  // These values match the ticket, so only what a case overrides can end up in the patch.
  const edited = {
    title: 'Refund twice',
    description: 'Steps',
    labels: 'refunds, ledger',
    priorityId: '',
    assigneeId: '',
    transitionId: '',
    ...fields,
  }
  expect(buildTicketPatch(ticket, { ...edited, labels: parseLabels(edited.labels) })).toEqual(patch)
})

// In the last case "eq4,2026" is not the saved label, and "q4, 2026" has a blank inside, so both
// fall apart at the comma; the second 2026 is dropped as a duplicate.
test.each([
  { typed: 'q4,2026, ledger, new', labels: ['q4,2026', 'ledger', 'new'] },
  { typed: 'new,q4,2026', labels: ['new', 'q4,2026'] },
  { typed: 'ledger', labels: ['ledger'] },
  { typed: 'eq4,2026, q4, 2026', labels: ['eq4', '2026', 'q4'] },
])('beside a label that holds a comma, "$typed" means $labels', ({ typed, labels }) => {
  const odd = { ...ticket, labels: ['q4,2026', 'ledger'] }
  expect(patchOf({ ...startEdits(odd), labelsText: typed }, odd).labels).toEqual(labels)
})

// The title's trailing blank is trimmed on both sides, and the label with a comma is found whole,
// so untouched fields give an empty patch.
test('what Jira holds and nobody could type here is no change', () => {
  const odd = { ...ticket, title: 'Refund twice, ', labels: ['refunds,ledger'] }
  expect(patchOf(startEdits(odd), odd)).toEqual({})
})
