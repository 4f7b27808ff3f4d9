/*
 * Checks the exact text of both Markdown builders, with one draft that became a ticket and one
 * whose description is only blanks.
 */
import { expect, test } from 'vitest'
import type { BrainstormTicketDraft } from '../../../../shared/assistant/brainstorm'
import { buildBrainstormDraftMarkdown, buildBrainstormDraftsMarkdown } from './draftMarkdown'

const draftOf = (fields: object) => ({ status: 'draft', ...fields }) as BrainstormTicketDraft

test('copied drafts read as one document, with the keys of those that became tickets', () => {
  const created = draftOf({ title: 'A', descriptionMarkdown: ' Why\n', status: 'created', jiraKey: 'QM-1' })
  const blank = draftOf({ title: 'B', descriptionMarkdown: ' ' })
  // The blank description trims to nothing, so its line breaks stay here, while the joined
  // document drops them.
  expect(buildBrainstormDraftMarkdown(blank)).toBe('## B\n\n\n')
  expect(buildBrainstormDraftsMarkdown('Refunds', [created, blank])).toBe(
    '# Ticket drafts — Refunds\n\n## QM-1 — A\n\nWhy\n\n## B\n',
  )
})
