import { DAY_MS } from '../../../shared/dayMs'
import { round } from '../../../shared/insights/round'
import { queryFileChurnFromDb } from '../../store/gitlab/commitChangedPaths'
import type { FoundRisk } from '../../store/insights/riskFlags'

const WEEKS_BEFORE = 4
const FEWEST_COMMITS = 5
const MOST_PATHS = 20
const MOST_TRAILING_PATHS = 500
/** How many commits a week a file counts with when nobody touched it in the weeks before. */
const LEAST_AVERAGE = 0.25

/** Files that far more commits changed this week than in the weeks before; nothing when those weeks have no commits. */
export async function findChurnAnomalies(
  connectionId: string,
  multiplier: number,
  now: Date,
): Promise<FoundRisk[] | undefined> {
  const daysAgo = (days: number) => new Date(now.getTime() - days * DAY_MS).toISOString()
  const before = await queryFileChurnFromDb(connectionId, {
    since: daysAgo(7 + 7 * WEEKS_BEFORE),
    until: daysAgo(7),
    limit: MOST_TRAILING_PATHS,
  })
  if (!before.length) return undefined
  const trailing = new Map(before.map(({ path, commitCount }) => [path, commitCount]))
  const thisWeek = { since: daysAgo(7), until: now.toISOString(), limit: MOST_PATHS }
  const changed = await queryFileChurnFromDb(connectionId, thisWeek)
  return changed.flatMap(({ path, commitCount }) => {
    const average = (trailing.get(path) ?? WEEKS_BEFORE * LEAST_AVERAGE) / WEEKS_BEFORE
    if (commitCount < FEWEST_COMMITS || commitCount <= average * multiplier) return []
    const trailingWeeklyAverage = round(average, 1)
    return [
      {
        kind: 'churn_anomaly',
        targetId: path,
        title: `${path} churned ${commitCount}× this week (trailing avg ${trailingWeeklyAverage.toFixed(1)}/wk)`,
        evidence: { path, commitsThisWeek: commitCount, trailingWeeklyAverage, multiplier },
      },
    ]
  })
}
