/** Jira's answers, as far as they are read. */

export interface JiraUser {
  accountId: string
  displayName?: string | null
  /** Missing or empty where the person's profile hides it. */
  emailAddress?: string | null
  avatarUrls?: Record<string, string> | null
}

export interface JiraStatus {
  id?: string
  name?: string
  statusCategory?: { key?: string } | null
}

export interface JiraPriority {
  id?: string
  name?: string
}

export interface JiraProject {
  id: string
  key: string
  name: string
  projectTypeKey?: string
  self?: string
}

export interface JiraBoard {
  id: number | string
  name: string
  type?: string
  self?: string
  location?: { projectKey?: string } | null
}

export interface JiraBoardColumn {
  name: string
  statuses?: { id: string }[]
}

export interface JiraSprint {
  id: number | string
  name: string
  state?: string
  self?: string
  startDate?: string | null
  endDate?: string | null
  goal?: string | null
  originBoardId?: number | string | null
}

export interface JiraIssue {
  id: string
  key: string
  fields?: JiraIssueFields
  softArchived?: boolean
}

interface JiraIssueFields {
  summary?: string | null
  description?: unknown
  status?: JiraStatus | null
  assignee?: JiraUser | null
  reporter?: JiraUser | null
  priority?: JiraPriority | null
  labels?: string[] | null
  project?: { id: string; key: string } | null
  created?: unknown
  updated?: unknown
  resolutiondate?: unknown
  /** When the issue's status last changed from one category to another. */
  statuscategorychangedate?: unknown
  softArchived?: boolean
  /** The sprints lie in a field whose id differs between sites. */
  [customField: string]: unknown
}

export interface JiraComment {
  id: string
  author?: JiraUser | null
  body?: unknown
  created?: unknown
  updated?: unknown
}
