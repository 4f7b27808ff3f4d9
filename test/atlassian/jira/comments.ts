/*
 * Lists an issue's comments and adds new ones, both answered through commentReply, which passes on
 * the caller's time zone, or UTC without one. A new comment is checked in full before the issue is
 * touched.
 */
import { accountTime } from '../accountTime'
import { checkDocument } from '../documents/checkDocument'
import { documentText } from '../documents/documentText'
import { jiraRefusal } from '../refusal'
import type { Call, Routes } from '../site'
import type { AdfNode, SiteComment } from '../siteData'
import { needIssue } from './findRecords'
import { offsetPage } from './offsetPage'
import { userReply } from './records'
import { needCaller, touchIssue } from './writing'

export function commentReply({ site, caller }: Call, comment: SiteComment): object {
  const zone = caller?.timeZone ?? 'UTC'
  return {
    self: `${site.url}/rest/api/3/comment/${comment.id}`,
    id: comment.id,
    author: userReply(site, comment.authorId),
    body: comment.body,
    updateAuthor: userReply(site, comment.authorId),
    created: accountTime(comment.created, zone),
    updated: accountTime(comment.updated, zone),
    jsdPublic: true,
  }
}

export const commentRoutes: Routes = {
  'GET /rest/api/3/issue/{key}/comment': call => {
    const { comments } = needIssue(call)
    // toSorted() copies, so neither this nor the reverse below disturbs the order stored in the
    // issue.
    const sorted = comments.toSorted((a, b) => a.created.localeCompare(b.created))
    if (call.query.get('orderBy') === '-created') sorted.reverse()
    // Takes "values" out of the page so that the entries can go out under "comments" beside the
    // remaining paging fields.
    const { values, ...page } = offsetPage(call, sorted, { usual: 100, most: 100 })
    return { body: { ...page, comments: values.map(comment => commentReply(call, comment)) } }
  },

  'POST /rest/api/3/issue/{key}/comment': call => {
    const author = needCaller(call)
    const issue = needIssue(call)
    const body = call.body.body as AdfNode
    checkDocument(body, 'comment')
    if (!documentText(body).trim()) throw jiraRefusal(400, { comment: 'Comment body can not be empty!' })
    // The time that touchIssue returns serves as both created and updated, so a new comment shows
    // no later edit.
    const created = touchIssue(call.site, issue)
    const comment = { id: call.site.newId(), authorId: author.accountId, body, created, updated: created }
    issue.comments.push(comment)
    return { status: 201, body: commentReply(call, comment) }
  },
}
