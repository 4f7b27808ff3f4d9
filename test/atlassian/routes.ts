/*
 * Joins the routes of all areas into one table and finds the handler for a request. Each key, a
 * method and an address with names in braces, becomes a pattern with named groups when the module
 * loads. findRoute takes the first pattern that fits, so the table's sorting, with the fewest
 * placeholders first, decides between overlapping addresses.
 */
import { Refusal } from '../support/site/Refusal'
import { avatarRoutes } from './avatars'
import { browserRoutes } from './browserPages'
import { confluenceRoutes } from './confluence/pages'
import { edgeRoutes } from './edge'
import { boardRoutes } from './jira/boards'
import { commentRoutes } from './jira/comments'
import { historyRoutes } from './jira/histories'
import { issueListRoutes } from './jira/issueLists'
import { issueRoutes } from './jira/issues'
import { peopleRoutes } from './jira/people'
import { projectRoutes } from './jira/projects'
import { rankRoutes } from './jira/ranks'
import { searchRoutes } from './jira/search'
import { transitionRoutes } from './jira/transitions'
import type { Handler, Routes } from './site'

/**
 * When two areas define the same key, the later one replaces the earlier.
 */
const ALL: Routes = {
  ...searchRoutes,
  ...historyRoutes,
  ...issueListRoutes,
  ...commentRoutes,
  ...issueRoutes,
  ...transitionRoutes,
  ...peopleRoutes,
  ...projectRoutes,
  ...boardRoutes,
  ...rankRoutes,
  ...confluenceRoutes,
  ...avatarRoutes,
  ...browserRoutes,
  ...edgeRoutes,
}

// Fixed addresses first: "createmeta" is no issue key.
const TABLE = Object.entries(ALL)
  .sort(([a], [b]) => a.split('{').length - b.split('{').length)
  .map(([line, handler]) => ({
    pattern: new RegExp(`^${line.replaceAll('.', '\\.').replaceAll(/\{(\w+)\}/g, '(?<$1>[^/]+)')}$`),
    handler,
  }))

export function findRoute(
  method: string,
  path: string,
): { handler: Handler; params: Record<string, string> } {
  for (const { pattern, handler } of TABLE) {
    const found = pattern.exec(`${method} ${path}`)
    if (!found) continue
    // Decoding comes after matching, so an encoded slash stays inside its parameter and does not
    // split the address.
    const params = Object.entries(found.groups ?? {}).map(([name, text]) => [name, decodeURIComponent(text)])
    return { handler, params: Object.fromEntries(params) }
  }
  throw new Refusal(
    404,
    { message: `null for uri: ${path}`, 'status-code': 404 },
    'the stand-in has no such address',
  )
}
