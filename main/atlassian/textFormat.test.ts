/*
 * Runs the format check twice for one connection with older texts and once for one without,
 * against a test store, to show what is dropped, what stays and what is reported.
 */
import { expect, test } from 'vitest'
import { getConfluenceSearchCoverage, upsertConfluenceDocument } from '../store/confluence/confluenceDocs'
import { getSyncMetadata, saveSyncMetadata } from '../store/sync/syncMetadata'
import { openTestStore } from '../store/testing/openTestStore'
import { ensureTextFormatVersion } from './textFormat'

test('has texts of an earlier format read again, and says so only where there were any', () => {
  openTestStore()
  const source = { providerId: 'confluence', externalId: '1', url: '' }
  const summary = { id: 'old:confluence-doc:1', source, title: 'Plan', spaceId: 'QM', updatedAt: '' }
  upsertConfluenceDocument('old', { ...summary, body: { format: 'markdown', body: 'Plan' }, version: 1 })
  for (const scope of ['jira-project:1', 'jira-boards:1']) saveSyncMetadata('old', 'jira', scope, {})

  // With no version stored, a connection counts as version 1. The new version is saved, but
  // nothing was deleted, so the answer is false.
  expect(ensureTextFormatVersion('new')).toBe(false)
  expect(ensureTextFormatVersion('old')).toBe(true)
  expect(ensureTextFormatVersion('old')).toBe(false)
  for (const connectionId of ['new', 'old'])
    expect(getSyncMetadata(connectionId, 'text-format-version')).toEqual({ version: 3 })
  // Only the body is cleared; the document itself stays listed.
  expect(getConfluenceSearchCoverage('old')).toEqual({ totalDocs: 1, bodiesIndexed: 0 })
  expect(getSyncMetadata('old', 'jira-project:1')).toBeUndefined()
  expect(getSyncMetadata('old', 'jira-boards:1')).toEqual({})
})
