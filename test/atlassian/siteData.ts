/** A rich text in the Atlassian document format, as Jira keeps descriptions and comments. */
export interface AdfNode {
  type: string
  version?: number
  attrs?: Record<string, unknown>
  content?: AdfNode[]
  text?: string
  marks?: { type: string; attrs?: Record<string, unknown> }[]
}

export interface SiteUser {
  accountId: string
  displayName: string
  email: string
  timeZone: string
  /** The language in which Jira names what is its own: "en_US" when absent. */
  locale?: string
  active: boolean
  /** What this account signs in with. Change it, and whoever still sends the old one is anonymous. */
  apiToken?: string
  /** Present when the token has scopes. Jira takes such a token only at Atlassian's gateway, and only for these. */
  scopes?: string[]
  /** An SVG picture; the initials without one. */
  portrait?: string
}

export interface SiteStatus {
  id: string
  name: string
  category: 'new' | 'indeterminate' | 'done'
}

export interface SitePriority {
  id: string
  name: string
  /** What accounts of other languages read, by locale. Only Jira's own priorities are translated. */
  translations?: Record<string, string>
}

export interface SiteIssueType {
  id: string
  name: string
  subtask?: boolean
}

export interface SiteTransition {
  id: string
  name: string
  to: string
  /** Statuses it starts from; every other one when absent. */
  from?: string[]
  /** Fields it demands, by id, with the name that the refusal shows. */
  demands?: Record<string, string>
  /** Whoever takes it gets the issue, as many a workflow has it. */
  assignsCaller?: boolean
}

export interface SiteProject {
  id: string
  key: string
  name: string
  teamManaged?: boolean
  /** A software project when absent. */
  typeKey?: 'service_desk'
  issueTypes: SiteIssueType[]
  statusIds: string[]
  /** A way from every status to every other one when absent. */
  transitions?: SiteTransition[]
  /** Who can be given its issues; everyone when absent. */
  memberIds?: string[]
  /** Fields that its edit screen lacks. */
  lockedFields?: string[]
  /** The callers have no permission to see it. */
  hidden?: boolean
  /** The callers administer it: they find it in the list of projects, and nothing that is in it. */
  closed?: boolean
}

export interface SiteBoard {
  id: number
  name: string
  type: 'scrum' | 'kanban' | 'simple'
  /** Projects whose issues its filter finds. */
  projectKeys: string[]
  /** The project it is shown under; the first of its filter when absent. */
  locationKey?: string
  columns: { name: string; statusIds: string[] }[]
  /** Boards of team-managed projects have sprints only once the feature is switched on. */
  sprintsOff?: boolean
}

export interface SiteSprint {
  id: number
  name: string
  state: 'future' | 'active' | 'closed'
  boardId: number
  startDate?: string
  endDate?: string
  completeDate?: string
  goal?: string
}

export interface SiteComment {
  id: string
  authorId: string
  body: AdfNode
  created: string
  updated: string
}

export interface SiteChange {
  /** The field's id, for most fields its name too. */
  field: string
  from: string | null
  to: string | null
  fromText?: string | null
  toText?: string | null
}

export interface SiteHistory {
  id: string
  authorId: string
  created: string
  items: SiteChange[]
}

export interface SiteIssue {
  id: string
  key: string
  projectKey: string
  typeId: string
  summary: string
  description: AdfNode | null
  statusId: string
  priorityId: string | null
  assigneeId: string | null
  reporterId: string | null
  labels: string[]
  sprintIds: number[]
  storyPoints: number | null
  parentKey?: string
  /** Its place in the backlog: the lower, the earlier. */
  rank: number
  created: string
  updated: string
  comments: SiteComment[]
  histories: SiteHistory[]
  /** No list or search finds it any more. Whoever knows its id still reads it. */
  archived?: boolean
}

export interface SiteSpace {
  id: string
  key: string
  name: string
  /** It is listed with all others unless the caller asks for current ones. */
  archived?: boolean
}

export interface SitePage {
  id: string
  spaceId: string
  parentId?: string
  title: string
  /** A page that was deleted is handed out as "trashed" for as long as the space keeps it. */
  status: 'current' | 'draft' | 'archived' | 'trashed'
  /** The callers may not read it. When that changes, the page gets no new version. */
  restricted?: boolean
  authorId: string
  created: string
  version: { number: number; created: string; authorId: string }
  /** XHTML in Confluence's storage format. */
  body: string
}

/**
 * Everything the site knows, free to be edited at any moment. Times are UTC texts with milliseconds and "Z";
 * they are written out as each account would see them.
 */
export interface SiteData {
  users: SiteUser[]
  statuses: SiteStatus[]
  priorities: SitePriority[]
  projects: SiteProject[]
  boards: SiteBoard[]
  sprints: SiteSprint[]
  issues: SiteIssue[]
  spaces: SiteSpace[]
  pages: SitePage[]
}
