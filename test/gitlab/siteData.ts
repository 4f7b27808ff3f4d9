export interface GitLabUser {
  id: number
  username: string
  name: string
  email: string
  /** What this account signs in with, over the API and for git alike. */
  token?: string
  /** What the token may do; everything when absent. */
  scopes?: ('read_api' | 'read_repository')[]
  /** Makes the token a fine-grained one, which has every permission except for these. */
  lacks?: Permission[]
}

/** Permissions by the names that GitLab shows where a fine-grained token is made. */
export type Permission = 'User: Read' | 'Merge Request: Read'

/** What a member of a project is: 10 a guest, 20 a reporter, 30 a developer, 40 a maintainer, 50 its owner. */
export type AccessLevel = 10 | 20 | 30 | 40 | 50

export interface GitLabMergeRequest {
  iid: number
  title: string
  description?: string | null
  state: 'opened' | 'merged' | 'closed' | 'locked'
  sourceBranch: string
  targetBranch: string
  authorId: number
  createdAt: string
  updatedAt: string
  mergedAt?: string
  /** The last commit of its branch. */
  sha?: string
  /** What became of its commits when it was squashed. */
  squashCommitSha?: string
}

export interface GitLabProject {
  id: number
  /** The project's path with its groups, such as "kestrel/passage/shop". */
  path: string
  name: string
  defaultBranch: string
  visibility: 'private' | 'internal' | 'public'
  /** Each account's access by its id; every account is a maintainer when absent. */
  members?: Record<number, AccessLevel>
  mergeRequests: GitLabMergeRequest[]
  /**
   * The last push or comment. It moves at most once an hour, and is later than any commit's time.
   */
  lastActivityAt: string
  /** Paths it had before it was moved. */
  earlierPaths?: string[]
  /** Its import failed, so that there isn't even an empty repository. */
  lacksRepository?: true
  /** Features that are switched off for everyone. */
  switchedOff?: ('repository' | 'mergeRequests')[]
  /** Commits with more lines than GitLab counts in time: it fails whenever it has to count one of them. */
  uncountable?: string[]
  /** What the statistics say of the repository; its real size when absent. */
  repositorySize?: number
}

/**
 * Everything the site knows beside the repositories, free to be edited at any moment. Times are UTC texts with
 * milliseconds and "Z".
 */
export interface GitLabData {
  users: GitLabUser[]
  projects: GitLabProject[]
}
