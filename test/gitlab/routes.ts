/*
 * Joins the routes of several areas into one table and finds the handler for a method and path.
 * The patterns are built once, when the module loads, and tried in the order of the table, so the
 * first match wins.
 */
import { browserRoutes } from './answers/browserPages'
import { commitRoutes } from './answers/commits'
import { fileRoutes } from './answers/files'
import { gitRoutes } from './answers/gitOverHttp'
import { mergeRequestRoutes } from './answers/mergeRequests'
import { peopleRoutes } from './answers/people'
import { projectRoutes } from './answers/projects'
import { refuse } from './refusals'
import type { Handler, Routes } from './site'

const ALL: Routes = {
  ...projectRoutes,
  ...peopleRoutes,
  ...commitRoutes,
  ...fileRoutes,
  ...mergeRequestRoutes,
  ...gitRoutes,
  ...browserRoutes,
}

/** A placeholder stands for one part of the path, with "*" for several. */
const TABLE = Object.entries(ALL).map(([line, handler]) => {
  // Dots are escaped first, since the step for "*" puts in a dot that must stay a wildcard.
  const pattern = line
    .replaceAll('.', '\\.')
    .replaceAll(/\{(\w+)\*\}/g, '(?<$1>.+)')
    .replaceAll(/\{(\w+)\}/g, '(?<$1>[^/]+)')
  return { pattern: new RegExp(`^${pattern}$`), handler }
})

export function findRoute(
  method: string,
  path: string,
): { handler: Handler; params: Record<string, string> } {
  for (const { pattern, handler } of TABLE) {
    const found = pattern.exec(`${method} ${path}`)
    if (!found) continue
    // Decoded only after the match: "quartz%2Fshop" holds no slash yet, so it fits one part, then
    // becomes "quartz/shop".
    const params = Object.entries(found.groups ?? {}).map(([name, text]) => [name, decodeURIComponent(text)])
    return { handler, params: Object.fromEntries(params) }
  }
  throw refuse(404, '404 Not Found', 'the stand-in has no such address')
}
