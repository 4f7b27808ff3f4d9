import type { GitCommit } from '../../shared/gitlab/gitlabCommits'

export type CommitAuthor = Pick<GitCommit, 'authorName' | 'authorEmail' | 'authorUserId'>

export interface Person {
  id: string
  displayName: string
  username?: string
  email?: string
}

/**
 * Finds whose commit it is: by the user's id where GitLab named one, else by the address, else by the name that the
 * commit was signed with. People commit under several names, and each is looked up once.
 */
export function authorFinder<Known extends Person>(
  people: readonly Known[],
): (author: CommitAuthor) => Known | undefined {
  const ids = new Map(people.map(person => [person.id, person]))
  const emails = new Map<string, Known>()
  const names = new Map<string, Known>()
  for (const person of people) {
    keepFirst(emails, person.email, person)
    keepFirst(names, person.displayName, person)
  }
  // A commit signed with what is one person's name and another's username belongs to the first.
  for (const person of people) keepFirst(names, person.username, person)

  const found = new Map<string, Known | undefined>()
  return ({ authorUserId, authorEmail, authorName }) => {
    const key = `${authorUserId ?? ''}\n${authorEmail ?? ''}\n${authorName}`
    if (!found.has(key))
      found.set(
        key,
        ids.get(authorUserId ?? '') ?? emails.get(fold(authorEmail)) ?? names.get(fold(authorName)),
      )
    return found.get(key)
  }
}

function keepFirst<Known>(index: Map<string, Known>, text: string | undefined, person: Known): void {
  const key = fold(text)
  if (key && !index.has(key)) index.set(key, person)
}

/** Texts are compared here and not in the database, since SQLite folds the letters of ASCII only. */
function fold(text: string | undefined): string {
  return text?.trim().toLowerCase() ?? ''
}
