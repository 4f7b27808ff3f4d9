/*
 * Builds the records for users, statuses, projects, issue types and priorities that other replies
 * contain. An id that is no longer known doesn't make a reply fail: users, statuses and issue
 * types get a plain substitute, and a priority becomes null. Links are built from the site's own
 * url.
 */
import type { Call, Site } from '../site'
import type { SiteProject, SiteStatus, SiteUser } from '../siteData'

/**
 * Looked up by a status's category and copied whole into the reply, so any property added here is
 * sent out as well.
 */
const CATEGORIES = {
  new: { id: 2, key: 'new', colorName: 'blue-gray', name: 'To Do' },
  indeterminate: { id: 4, key: 'indeterminate', colorName: 'yellow', name: 'In Progress' },
  done: { id: 3, key: 'done', colorName: 'green', name: 'Done' },
}

export function userReply(site: Site, accountId: string | null | undefined): object | null {
  if (!accountId) return null
  const user = site.users.find(known => known.accountId === accountId)
  // No id means nobody, but an unknown id still gives a person, so that old issues and histories
  // keep their author.
  return user ? describeUser(site, user) : { accountId, displayName: 'Former user', active: false }
}

export function describeUser(site: Site, user: SiteUser): object {
  // The id is encoded because it may hold characters with a meaning in a URL: "5:ab" becomes
  // "5%3Aab".
  const picture = `${site.url}/avatar/${encodeURIComponent(user.accountId)}.svg`
  const sizes = ['48x48', '24x24', '16x16', '32x32']
  return {
    self: `${site.url}/rest/api/3/user?accountId=${encodeURIComponent(user.accountId)}`,
    accountId: user.accountId,
    emailAddress: user.email,
    avatarUrls: Object.fromEntries(sizes.map(size => [size, `${picture}?size=${size.slice(0, 2)}`])),
    displayName: user.displayName,
    active: user.active,
    timeZone: user.timeZone,
    accountType: 'atlassian',
  }
}

export function statusReply(site: Site, statusId: string): object {
  // An unknown status shows its id as its name and counts as "new", which also gives the category
  // lookup below a valid key.
  const status: SiteStatus = site.statuses.find(({ id }) => id === statusId) ?? {
    id: statusId,
    name: statusId,
    category: 'new',
  }
  const category = CATEGORIES[status.category]
  return {
    self: `${site.url}/rest/api/3/status/${status.id}`,
    description: '',
    iconUrl: `${site.url}/images/icons/statuses/generic.png`,
    name: status.name,
    id: status.id,
    statusCategory: { self: `${site.url}/rest/api/3/statuscategory/${category.id}`, ...category },
  }
}

export function projectReply(
  site: Site,
  { id, key, name, teamManaged = false, typeKey }: SiteProject,
): object {
  return {
    self: `${site.url}/rest/api/3/project/${id}`,
    id,
    key,
    name,
    projectTypeKey: typeKey ?? 'software',
    simplified: teamManaged,
    avatarUrls: { '48x48': `${site.url}/rest/api/3/universal_avatar/view/type/project/avatar/10400` },
  }
}

export function issueTypeReply(site: Site, project: SiteProject | undefined, typeId: string): object {
  // Without a project or a matching type the reply is a "Task" of level 0. A subtask is at level
  // -1 whatever its name; otherwise the name "Epic" alone gives level 1.
  const type = project?.issueTypes.find(({ id }) => id === typeId)
  return {
    self: `${site.url}/rest/api/3/issuetype/${typeId}`,
    id: typeId,
    description: '',
    iconUrl: `${site.url}/rest/api/2/universal_avatar/view/type/issuetype/avatar/10315?size=medium`,
    name: type?.name ?? 'Task',
    subtask: type?.subtask ?? false,
    hierarchyLevel: type?.subtask ? -1 : type?.name === 'Epic' ? 1 : 0,
  }
}

export function priorityReply({ site, caller }: Call, priorityId: string | null): object | null {
  // Only the name follows the caller's language. A priority "High" translated as "Hoch" is sent as
  // "Hoch", but its icon is still high_new.svg.
  const priority = site.priorities.find(({ id }) => id === priorityId)
  if (!priority) return null
  return {
    self: `${site.url}/rest/api/3/priority/${priority.id}`,
    iconUrl: `${site.url}/images/icons/priorities/${priority.name.toLowerCase()}_new.svg`,
    name: priority.translations?.[caller?.locale ?? ''] ?? priority.name,
    id: priority.id,
  }
}
