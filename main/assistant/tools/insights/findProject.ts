import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { listSelectedGitLabProjectsFromDb } from '../../../store/gitlab/gitlabProjects'
import { listSelectedProjectsFromDb } from '../../../store/jira/jiraProjects'

interface Known {
  id: string
  /** Projects may share a name, but never a key. */
  key: string
  name: string
}

const MOST_LISTED = 50

/** The id of the synced project that a model means by an id, a key or a name. */
export function findJiraProjectId(asked: string): string {
  const connection = findConnectionForActiveWorkspace('jira')
  if (!connection) throw new Error('Jira is not connected.')
  return findId('Jira project', listSelectedProjectsFromDb(connection.id), asked)
}

/** The id of the synced project that a model means by an id, a path or a name. */
export function findGitLabProjectId(asked: string): string {
  const connection = findConnectionForActiveWorkspace('gitlab')
  if (!connection) throw new Error('GitLab is not connected.')
  const known = listSelectedGitLabProjectsFromDb(connection.id).map(({ id, name, pathWithNamespace }) => {
    return { id, name, key: pathWithNamespace }
  })
  return findId('GitLab project', known, asked)
}

/** Fails where no project is meant: its figures would be zeros, which nobody could tell from facts. */
function findId(kind: string, projects: readonly Known[], asked: string): string {
  const wanted = asked.toLowerCase()
  const isMeant = (text: string) => text.toLowerCase() === wanted
  const byKey = projects.filter(({ id, key }) => id === asked || isMeant(key))
  const found = byKey.length
    ? byKey
    : projects.filter(({ key, name }) => isMeant(name) || isMeant(`${key} — ${name}`))
  if (found.length === 1) return found[0]!.id
  const listed = found.length ? found : projects
  const keys = listed.slice(0, MOST_LISTED).map(({ key }) => key)
  const more = listed.length > MOST_LISTED ? ` and ${listed.length - MOST_LISTED} more` : ''
  const trouble = found.length
    ? `Several ${kind}s are called "${asked}"`
    : `No synced ${kind} is called "${asked}"`
  throw new Error(`${trouble}. Use one of these: ${keys.join(', ') || 'none is synced'}${more}.`)
}
