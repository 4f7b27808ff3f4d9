/*
 * Puts a bridge with canned answers on `window` for tests, and builds projects and commits whose
 * fields a test can override one by one.
 */
import type { QuartzMillBridge } from '../../../shared/contract'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'

/** Lets the back end answer as given, and say nothing of its own. */
export function answerWith(answers: Partial<QuartzMillBridge>): void {
  const quiet: Partial<QuartzMillBridge> = {
    // Subscribing has to return a function, which the subscriber calls to stop listening.
    onLongTaskProgress: () => () => {},
    getGitLabIncompleteCommitsStats: async () => ({ count: 0 }),
    listGitLabCommitAuthors: async () => [],
    listGitLabCommits: async () => [],
    searchGitLabCommits: async () => [],
    listGitLabBranches: async () => [],
  }
  // `configurable` lets the next test define the property again, which would throw otherwise.
  // Given answers are spread last, so they win over the quiet ones.
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: { ...quiet, ...answers } })
}

export function projectOf(id: string, fields: Partial<GitLabProject> = {}): GitLabProject {
  return {
    id,
    source: { providerId: 'gitlab', externalId: id, url: '' },
    pathWithNamespace: `acme/${id}`,
    name: id,
    webUrl: '',
    mirrorStatus: 'none',
    ...fields,
  }
}

export function commitOf(sha: string, fields: Partial<GitCommit> = {}): GitCommit {
  const title = `Change ${sha}`
  return {
    id: sha,
    projectId: 'api',
    sha,
    shortSha: sha.slice(0, 8),
    title,
    message: title,
    authorName: 'Ines',
    committedAt: '2027-03-07T14:12:00.000Z',
    webUrl: '',
    ...fields,
  }
}
