/*
 * Describes users: the caller's own account and the members of a project. Listings of members are
 * limited per minute and site, with the times of earlier calls kept between requests.
 */
import { Refusal } from '../../support/site/Refusal'
import { needCaller, needProject } from '../findProject'
import { listPage } from '../listPage'
import type { Routes, Site } from '../site'
import type { GitLabUser } from '../siteData'

/** What everyone may know of someone: no e-mail address. */
export function userReply(site: Site, { id, username, name }: GitLabUser) {
  const webUrl = `${site.url}/${username}`
  return { id, username, name, state: 'active', locked: false, avatar_url: null, web_url: webUrl }
}

export const peopleRoutes: Routes = {
  'GET /api/v4/user': call => {
    const caller = needCaller(call)
    return { body: { ...userReply(call.site, caller), email: caller.email, commit_email: caller.email } }
  },

  'GET /api/v4/projects/{project}/members/all': call => {
    needCaller(call)
    const { site } = call
    const { members } = needProject(call)
    // Counted only after both checks, so a refused caller uses up nothing.
    countMemberCall(site)
    // A project without a list of members has every user as one, with level 40 below.
    const listed = site.users.filter(({ id }) => !members || members[id])
    return listPage(call, listed, user => ({
      ...userReply(site, user),
      access_level: members?.[user.id] ?? 40,
      membership_state: 'active',
      expires_at: null,
    }))
  },
}

/**
 * Keyed by the site, so that sites don't share a limit and the times go when their site does.
 */
const memberCalls = new WeakMap<Site, number[]>()

/**
 * The minute slides along with the site's own clock. With a limit of 2 and calls at 0 and 30
 * seconds, one at 59 is refused and one at 60 passes. Refused calls aren't stored, so they don't
 * prolong the wait.
 */
function countMemberCall(site: Site): void {
  const now = site.now()
  const recent = (memberCalls.get(site) ?? []).filter(at => now - at < 60_000)
  if (recent.length >= site.settings.memberCallsPerMinute) {
    const message = { error: 'This endpoint has been requested too many times. Try again later.' }
    throw new Refusal(429, { message }, 'too many listings of members within a minute')
  }
  memberCalls.set(site, [...recent, now])
}
