import type { AnalyticsQueryResult } from '../../../../shared/insights/analytics'

const LONGEST_LIST = 20
/** Long, and of no use to a model: other tools find people by their names. */
const IDS_OF_PEOPLE = new Set(['userKey', 'jiraUserId', 'gitlabUserId'])

/** What a model reads of the analytics. Two hundred people in seven lists would fill most of its memory. */
export function condenseAnalytics(result: AnalyticsQueryResult): object {
  let isCut = false
  const condensed = JSON.stringify(result, (key, value) => {
    if (IDS_OF_PEOPLE.has(key)) return undefined
    if (value?.previousIsIncomplete)
      return { current: value.current, previous: 'not read from GitLab yet: say nothing of a trend' }
    if (!Array.isArray(value) || value.length <= LONGEST_LIST || key.endsWith('PerDay')) return value
    isCut = true
    return value.slice(0, LONGEST_LIST)
  })
  const note = `Long lists are cut to their first ${LONGEST_LIST} entries, the largest.`
  return { ...JSON.parse(condensed), note: isCut ? note : undefined }
}
