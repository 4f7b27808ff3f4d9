/*
 * Runs the drafting of ticket descriptions against a test store and a scripted gateway, then
 * checks the cleaning of answers by itself. The long test is one story whose steps build on each
 * other: what is missing is supplied piece by piece, and after that two drafts are made. The
 * requests the gateway received are kept, so that the model and the prompt can be checked as well
 * as the result.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ChatBody } from '../../../test/gateway/gateway'
import { openTestGateway } from '../../../test/gateway/openTestGateway'
import { upsertProjects } from '../../store/jira/jiraProjects'
import { openTestStore } from '../../store/testing/openTestStore'
import { getPreferencesFromDb, saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { connect, mirrorTickets } from '../semantic/testing'
import { draftTicketDescription } from './draftTicketDescription'
import { normalizeDraftedTicketDescription } from './normalizeDraftedTicketDescription'

const projectId = 'c:project:1'
const draft = (input: Partial<Parameters<typeof draftTicketDescription>[0]> = {}) =>
  draftTicketDescription({ projectId, title: 'Pay by card', ...input })

beforeEach(() => void openTestStore())

test('drafts once everything is there, and says what is missing before', async () => {
  const asked: ChatBody[] = []
  // Notes each request and answers in a code fence, although the instruction forbids one. The
  // expected description further down has lost it.
  const answer = (chat: ChatBody) => {
    asked.push(chat)
    return '```markdown\n## Context\nCards.\n```'
  }
  const gateway = await openTestGateway({ scripts: [answer] })
  await expect(draft()).rejects.toThrow('Connect Jira before drafting a ticket.')
  connect('jira', 'c')
  await expect(draft()).rejects.toThrow('Connect OpenRouter before drafting ticket details.')
  // Connected, but without a stored key: this is told apart from having no connection at all.
  connect('openrouter', 'key')
  await expect(draft()).rejects.toThrow('OpenRouter credentials are missing. Reconnect and try again.')
  connect('openrouter', 'key', gateway)
  await expect(draft()).rejects.toThrow('Select a synced Jira project before drafting ticket details.')
  // The four refusals above must all come before anything is sent.
  expect(gateway.requests).toEqual([])

  const source = { providerId: 'jira', externalId: '1', url: '' }
  upsertProjects('c', [{ id: projectId, providerId: 'jira', source, key: 'PAY', name: 'Payments' }])
  // Empty feedback doesn't count as a wish to revise, so the prompt expected below has no trace of
  // "Old".
  expect(await draft({ currentDescription: 'Old', steeringInstruction: '' })).toEqual({
    description: '## Context\nCards.',
  })
  // No model was chosen, so the suggested one is used and also stored as the workspace's choice.
  expect([asked[0]!.model, getPreferencesFromDb('default').selectedModelId]).toEqual([
    '~demo/steady-latest',
    '~demo/steady-latest',
  ])
  expect(asked[0]!.messages[1]!.content).toBe(
    [
      'Project: PAY — Payments',
      'Ticket title: Pay by card',
      'Recent project context:',
      '- No recent cached tickets available.',
      '',
      'Draft the Jira description from the title and project context.',
    ].join('\n'),
  )

  mirrorTickets('c', ['Refund a card'])
  // An earlier version still offered models for batches, and one was chosen then.
  saveWorkspacePreferencesToDb('default', { selectedModelId: 'demo/plain:batch' })
  await draft({ currentDescription: 'Old text', steeringInstruction: 'Mention Visa' })
  // The ending ":batch" is left out of the request, while the stored choice keeps it.
  expect(asked[1]!.model).toBe('demo/plain')
  expect(getPreferencesFromDb('default').selectedModelId).toBe('demo/plain:batch')
  expect(asked[1]!.messages[1]!.content).toMatch(
    /- PAY-1 \[.+\] Refund a card\n\nCurrent ticket description:\nOld text\n\nUser steering feedback:\nMention Visa\n\nRevise/,
  )
})

// A fence is removed if it opens the text, whatever the case of its "markdown". In the second row
// a sentence comes first, so the fence at the end belongs to the code and stays. The last row is
// cut from 25,000 characters to 20,000.
test.each([
  ['```Markdown\nText\n```', 'Text'],
  ['Try:\n```ts\ncode\n```', 'Try:\n```ts\ncode\n```'],
  [' Text with ```code``` inside ', 'Text with ```code``` inside'],
  ['x'.repeat(25_000), 'x'.repeat(20_000)],
])('takes %j for a description', (content, description) => {
  expect(normalizeDraftedTicketDescription(content)).toBe(description)
})

// The last case is a fence with nothing in it: once the opening is taken off, the closing one is
// all that is left, and it goes too.
test.each(['', ' \n', '```markdown\n```'])('refuses %j as a draft', content => {
  expect(() => normalizeDraftedTicketDescription(content)).toThrow(
    'The agent returned an empty ticket draft.',
  )
})
