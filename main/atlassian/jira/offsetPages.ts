import type { Site } from '../../http/accessSource'
import { jiraRequest } from './jiraRequest'

interface OffsetPage<Value> {
  values?: Value[]
  startAt?: number
  maxResults?: number
  total?: number
  isLast?: boolean
}

/** Every value of a list that Jira hands out in pages by offset. */
export async function listJiraOffsetValues<Value>(
  site: Site,
  pathForPage: (startAt: number, pageSize: number) => string,
  pageSize = 50,
): Promise<Value[]> {
  const all: Value[] = []
  for (let startAt = 0; ; ) {
    const page = await jiraRequest<OffsetPage<Value>>(site, pathForPage(startAt, pageSize))
    const values = page.values ?? []
    all.push(...values)
    if (isOffsetPageDone(page, values.length)) return all
    startAt += page.maxResults || pageSize
  }
}

/** Whether a page is the last one. Not every list says so, or how long it is. */
function isOffsetPageDone(
  { isLast, startAt = 0, total }: OffsetPage<unknown>,
  valuesLength: number,
): boolean {
  return isLast === true || valuesLength === 0 || (total !== undefined && startAt + valuesLength >= total)
}
