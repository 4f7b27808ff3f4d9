/*
 * Writes a markdown text to Confluence as a draft page. The space is looked up first, then the
 * text is converted to the storage format and posted once. An error that leaves open whether the
 * draft was made surfaces as AnswerLost, so that a caller can tell it from a plain refusal.
 */
import type { Site } from '../../http/accessSource'
import { AnswerLost } from '../../http/errors'
import { markdownToStorage } from '../richText/markdownToStorage'
import { changeConfluence, confluenceRequest } from './confluenceRequest'
import type { ConfluenceList } from './listPages'
import type { SpaceReply } from './spaces'

export interface DraftPageInput {
  title: string
  bodyMarkdown: string
  /** Without one, the draft goes to the first space that Confluence lists and nobody has archived. */
  spaceKey?: string
}

export interface DraftPage {
  /** Absent, like the address, when Confluence has made the page but its answer couldn't be read. */
  pageId?: string
  url?: string
}

const LOST_ANSWER = 'Confluence did not answer. The draft may be there: look before you apply it again.'

export async function createConfluenceDraftPage(
  site: Site,
  { title, bodyMarkdown, spaceKey }: DraftPageInput,
): Promise<DraftPage> {
  // This comes before the write, so an unknown space key fails with nothing created.
  const spaceId = await findSpaceId(site, spaceKey)
  const value = markdownToStorage(bodyMarkdown)
  const page = await changeConfluence<{ id?: string; _links?: { webui?: string } }>(
    site,
    '/wiki/api/v2/pages',
    {
      method: 'POST',
      body: JSON.stringify({
        spaceId,
        status: 'draft',
        title,
        body: { representation: 'storage', value },
      }),
      sendOnce: true,
    },
  ).catch(error => {
    // Only the lost answer is reworded, with the first error kept as its cause. Others, such as
    // rejected credentials, pass through as they are.
    throw error instanceof AnswerLost ? new AnswerLost(LOST_ANSWER, { cause: error }) : error
  })
  if (!page) return {}
  if (!page.id) throw new AnswerLost('Confluence did not return the created draft page.')
  // The link is relative to /wiki: "/pages/5" becomes the site's address followed by
  // "/wiki/pages/5". Without a link the url stays undefined, and the id is returned all the same.
  const link = page._links?.webui
  return { pageId: page.id, url: link && `${site.connection.baseUrl ?? ''}/wiki${link}` }
}

async function findSpaceId(site: Site, spaceKey: string | undefined): Promise<string> {
  // An empty key counts as none. A given key is encoded, so that a character such as "&" can't add
  // to the query.
  const filter = spaceKey ? `keys=${encodeURIComponent(spaceKey)}` : 'status=current'
  const path = `/wiki/api/v2/spaces?${filter}&limit=1`
  const { results = [] } = await confluenceRequest<ConfluenceList<SpaceReply>>(site, path)
  const spaceId = results[0]?.id
  if (spaceId) return spaceId
  throw new Error(
    spaceKey
      ? `Confluence space "${spaceKey}" was not found.`
      : 'No Confluence space available for the draft.',
  )
}
