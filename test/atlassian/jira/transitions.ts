/*
 * Lists the workflow steps open to an issue and carries one out. Both routes draw on the same
 * list, so a step can be taken only if it would be offered from the issue's present status. Every
 * check comes before the first write, which leaves the issue untouched when a request is refused.
 */
import { jiraRefusal } from '../refusal'
import type { Routes, Site } from '../site'
import type { SiteIssue, SiteTransition } from '../siteData'
import { needIssue, projectOf } from './findRecords'
import { statusReply } from './records'
import { needCaller, recordChanges } from './writing'

function openTransitions(site: Site, issue: SiteIssue): SiteTransition[] {
  const { transitions, statusIds } = projectOf(site, issue)
  // A project without transitions of its own gets one for each status, with ids 11, 21, 31 and so
  // on.
  const all: SiteTransition[] =
    transitions ??
    statusIds.map((to, index) => ({
      id: String((index + 1) * 10 + 1),
      name: site.statuses.find(({ id }) => id === to)?.name ?? to,
      to,
    }))
  // A transition without `from` is open everywhere except in its own target status. One with
  // `from` is open just in the statuses listed there, even when it leads back to the same one.
  return all.filter(({ from, to }) => (from ? from.includes(issue.statusId) : to !== issue.statusId))
}

export const transitionRoutes: Routes = {
  'GET /rest/api/3/issue/{key}/transitions': call => {
    const transitions = openTransitions(call.site, needIssue(call)).map(
      ({ id, name, to, from, demands }) => ({
        id,
        name,
        to: statusReply(call.site, to),
        hasScreen: !!demands,
        isGlobal: !from,
        isInitial: false,
        isAvailable: true,
        isConditional: false,
        isLooped: false,
      }),
    )
    return { body: { expand: 'transitions', transitions } }
  },

  'POST /rest/api/3/issue/{key}/transitions': call => {
    const { accountId } = needCaller(call)
    const issue = needIssue(call)
    const { transition: wanted, fields = {} } = call.body as { transition?: { id?: string }; fields?: object }
    // A request without an id looks for "undefined" and is refused below unless a transition has
    // that id.
    const transition = openTransitions(call.site, issue).find(({ id }) => id === String(wanted?.id))
    if (!transition) {
      const text = `It seems that you have tried to perform an illegal workflow operation. Transition id '${wanted?.id}' is not valid for this issue.`
      throw jiraRefusal(400, text)
    }
    // Only the presence of a field is checked, not its value. The answer names all the missing
    // fields at once.
    const missing = Object.entries(transition.demands ?? {}).filter(([field]) => !(field in fields))
    if (missing.length) {
      throw jiraRefusal(
        400,
        Object.fromEntries(missing.map(([field, name]) => [field, `${name} is required.`])),
      )
    }
    const { to, assignsCaller } = transition
    // This must run before the status is set, as it needs the old one for the history. It also
    // gives the issue its new time, unless the status stays the same.
    recordChanges(call, issue, [{ field: 'status', from: issue.statusId, to }])
    issue.statusId = to
    if (assignsCaller) issue.assigneeId = accountId
    return { status: 204 }
  },
}
