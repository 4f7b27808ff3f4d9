/*
 * Gives the model one cached Confluence page, in chunks if the body is long. The id is checked
 * first, then the page is loaded and pageOf cuts out the chunk at the offset.
 */
import { getCachedConfluenceDocument } from '../../../atlassian/confluence/cachedDocs'
import { pageOf } from '../pageOf'
import { offset, requiredText } from '../parameters'
import { defineTool } from '../tool'

export const getConfluenceDoc = defineTool({
  name: 'get_confluence_doc',
  description:
    'Read the cached content of a Confluence page by the id that search_confluence_docs found. Long bodies come in chunks — pass offset to continue reading.',
  parameters: {
    docId: requiredText(),
    offset: offset('Character offset to continue reading a long body from.'),
  },
  // The prefix checked below includes the colon, so connection c doesn't accept an id that begins
  // with c2.
  async run({ docId, offset }, { context }) {
    if (!docId) throw new Error('docId is required.')
    // The cache holds the pages of all workspaces.
    if (!docId.startsWith(`${context.ticketScope.connectionId}:`))
      throw new Error('That Confluence doc is not in the local cache.')
    const { id, title, spaceId, updatedAt, body } = await getCachedConfluenceDocument(docId)
    // The chunk is returned as the body, and whatever else pageOf reports is passed on beside it.
    const { part, ...rest } = pageOf(body.body, offset)
    return { id, title, spaceId, body: part, ...rest, updatedAt }
  },
})
