/*
 * These tests pin down what single channels accept and hand back, using the entries of the request
 * tables themselves and no running back end. An entry's input schema judges what is sent, its
 * reply schema reshapes what is answered, and its send function builds the input before it leaves
 * the page. The first two tests are tables of such cases. The last two cover the stricter cloud
 * schemas, where an unknown key is refused rather than dropped.
 */
import { expect, test } from 'vitest'
import { cloudRequests } from './cloud/cloudAccount'
import { cloudSetupChangeSchema } from './cloud/cloudSetupChanges'
import { gitlabRequests } from './gitlab/gitlab'
import { speechRequests } from './standups/speech'
import { transcriptionRequests } from './standups/transcription'

/**
 * The spaces around the type are deliberate: the accepted case below expects them trimmed, while
 * the rest of the clip comes back unchanged.
 */
const clip = { provider: 'deepgram', audioBase64: 'AAAA', mimeType: ' audio/webm ' }
const speech = (text: string) => ({ text, voiceId: 'rachel' })

// A row has either "taken" or "refused", and the missing one is undefined. Limits are tested on
// both sides of the edge: 5000 commits pass and 5001 don't. The padded text of 5002 characters
// passes because it is trimmed to 5000 before it is measured.
test.each([
  { entry: gitlabRequests.gitlabSync, sent: undefined, taken: {} },
  { entry: gitlabRequests.gitlabListCommits, sent: undefined, taken: {} },
  { entry: gitlabRequests.gitlabListCommits, sent: { limit: 5000 }, taken: { limit: 5000 } },
  { entry: gitlabRequests.gitlabListCommits, sent: { limit: 5001 }, refused: 'limit' },
  { entry: gitlabRequests.gitlabListCommits, sent: { limit: 0 }, refused: 'limit' },
  { entry: gitlabRequests.gitlabSearchCommits, sent: { query: '', limit: 101 }, refused: 'limit' },
  {
    entry: gitlabRequests.gitlabUpsertIdentityLink,
    sent: { jiraUserId: 'a', gitlabUserId: 'b' },
    taken: { jiraUserId: 'a', gitlabUserId: 'b', linkSource: 'manual' },
  },
  {
    entry: speechRequests.elevenlabsTextToSpeech,
    sent: speech(` ${'a'.repeat(5000)} `),
    taken: speech('a'.repeat(5000)),
  },
  { entry: speechRequests.elevenlabsTextToSpeech, sent: speech('a'.repeat(5001)), refused: 'text' },
  { entry: speechRequests.elevenlabsTextToSpeech, sent: speech('  '), refused: 'text' },
  { entry: speechRequests.elevenlabsConnect, sent: { apiKey: 'short' }, taken: { apiKey: 'short' } },
  { entry: speechRequests.deepgramConnect, sent: { apiKey: '1234567' }, refused: 'apiKey' },
  {
    entry: gitlabRequests.gitlabConnect,
    sent: { host: 'gitlab.com', personalAccessToken: ' glpat-\u200b1234 \n' },
    taken: { host: 'gitlab.com', personalAccessToken: 'glpat-1234' },
  },
  {
    entry: transcriptionRequests.transcriptionTranscribeClip,
    sent: { ...clip, durationMs: 600_000 },
    taken: { ...clip, mimeType: 'audio/webm', durationMs: 600_000 },
  },
  {
    entry: transcriptionRequests.transcriptionTranscribeClip,
    sent: { ...clip, durationMs: 600_001 },
    refused: 'durationMs',
  },
])('$entry.channel takes or refuses $sent', ({ entry, sent, taken, refused }) => {
  const { data, error } = entry.input.safeParse(sent)
  expect(data).toEqual(taken)
  // Only the first issue counts, and of its path only the outermost field. An accepted row has no
  // error, so both sides are undefined.
  expect(error?.issues[0]?.path[0]).toBe(refused)
})

// Replies are repaired or unwrapped here: a missing count becomes 0, a name that isn't text is
// dropped, and a session comes back as its bare id.
test.each([
  { entry: gitlabRequests.gitlabCancelSync, answered: {}, received: { cancelled: false } },
  { entry: gitlabRequests.gitlabListCommitAuthors, answered: null, received: [] },
  { entry: gitlabRequests.gitlabListCommitAuthors, answered: ['Ada', 7], received: ['Ada'] },
  { entry: gitlabRequests.gitlabIncompleteCommitsStats, answered: {}, received: { count: 0 } },
  { entry: gitlabRequests.gitlabDeleteIdentityLink, answered: { deleted: 1 }, received: { deleted: 1 } },
  { entry: cloudRequests.cloudConnectionsOpen, answered: { opened: true }, received: undefined },
  { entry: transcriptionRequests.transcriptionStart, answered: { sessionId: 's' }, received: 's' },
  { entry: transcriptionRequests.transcriptRecordingsClear, answered: { cleared: 2 }, received: 2 },
  { entry: transcriptionRequests.standupNotesGet, answered: null, received: null },
])('$entry.channel turns $answered into $received', ({ entry, answered, received }) => {
  expect(entry.reply.parse(answered)).toEqual(received)
})

test('adoptions and resolutions are checked before they are sent', () => {
  const adopt = cloudRequests.cloudSetupWorkspaceAdopt.send
  const resolve = cloudRequests.cloudSetupConflictResolve.send
  // Without "as const" the mode would widen to string, which the input type of the schema doesn't
  // accept.
  const matched = { workspaceId: 'w', mode: 'match', cloudWorkspaceId: 'c' } as const
  expect(adopt(matched)).toEqual(matched)
  // The types allow this call, since the cloud id is optional for them; the schema's refinement is
  // what ties it to the mode.
  expect(() => adopt({ workspaceId: 'w', mode: 'match' })).toThrow('Matching requires a cloud workspace id.')
  expect(() => adopt({ ...matched, extra: 1 } as never)).toThrow('extra')
  expect(() => resolve({ operationId: 'first', resolution: 'keep_cloud' })).toThrow('operationId')
})

test('a change from the cloud must carry the data of its own kind and nothing else', () => {
  const change = { seq: '12', workspaceId: 'c', revision: 1, deleted: false, changedFields: [] }
  const theme = { ...change, entityType: 'preference', entityId: 'theme', data: { value: 'dusk' } }
  const accepts = (value: unknown) => cloudSetupChangeSchema.safeParse(value).success
  expect(accepts(theme)).toBe(true)
  expect(accepts({ ...theme, data: null })).toBe(true)
  // The entity type picks the schema for the data, so a preference's value fails as the data of a
  // team.
  expect(accepts({ ...theme, entityType: 'team' })).toBe(false)
  expect(accepts({ ...theme, data: { value: 'dusk', by: 'Ada' } })).toBe(false)
  expect(accepts({ ...theme, seq: '12a' })).toBe(false)
})
