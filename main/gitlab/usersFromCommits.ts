import type { CommitAuthor } from '../store/gitlab/commitQueries'
import type { GitLabUser } from '../store/gitlab/gitlabUsers'
import { gitlabUserId } from '../store/gitlab/recordIds'

/** GitLab numbers its members, so an author who is known by digits alone would take the place of one. */
const MEMBER_NUMBER = /^\d+$/

/** The authors of commits as users, each once: they are told apart by e-mail address, or by name without one. */
export function usersFromCommits(connectionId: string, commits: readonly CommitAuthor[]): GitLabUser[] {
  const users = new Map<string, GitLabUser>()
  for (const { authorName, authorEmail } of commits) {
    const key = authorEmail || authorName
    if (!key || MEMBER_NUMBER.test(key) || users.has(key)) continue
    const username = authorEmail?.split('@')[0] || authorName
    const id = gitlabUserId(connectionId, key)
    users.set(key, { id, displayName: authorName, email: authorEmail, username, providerId: 'gitlab' })
  }
  return [...users.values()]
}
