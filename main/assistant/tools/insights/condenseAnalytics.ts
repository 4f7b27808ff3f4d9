import type { AnalyticsQueryResult } from '../../../../shared/insights/analytics'

const LONGEST_LIST = 20
/** These ids are long and of no use to a model: other tools find people by their names. */
const IDS_OF_PEOPLE = new Set(['userKey', 'jiraUserId', 'gitlabUserId'])

/** What a model reads of the analytics. Two hundred people in seven lists would fill most of its memory. */
export function condenseAnalytics(result: AnalyticsQueryResult): object {
  let isCut = false
  const condensed = JSON.stringify(result, (key, value) => {
    if (IDS_OF_PEOPLE.has(key)) return undefined
    if (value?.previousIsIncomplete) return withoutComparison(value)
    if (!Array.isArray(value) || value.length <= LONGEST_LIST || key.endsWith('PerDay')) return value
    isCut = true
    return value.slice(0, LONGEST_LIST)
  })
  const note = `Long lists are cut to their first ${LONGEST_LIST} entries, the largest.`
  return { ...JSON.parse(condensed), note: isCut ? note : undefined }
}

const NOT_READ = 'not read yet: say nothing of a trend'

/** Takes the comparison out of a figure, or out of a space in the leaderboard. */
function withoutComparison({ current, previousCompleted, ...row }: Record<string, unknown>): object {
  if (previousCompleted === undefined) return { current, previous: NOT_READ }
  return { ...row, previousCompleted: NOT_READ, trend: undefined, previousIsIncomplete: undefined }
}
