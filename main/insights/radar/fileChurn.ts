import { round } from '../../../shared/insights/round'
import { readChangedPaths } from '../../store/gitlab/commitChangedPaths'
import type { FoundRisk } from '../../store/insights/riskFlags'
import { DAY_MS } from '../periods'

const WEEKS_BEFORE = 4
const FEWEST_COMMITS = 5
const MOST_PATHS = 20
const MOST_TRAILING_PATHS = 500
/** For a file that nobody touched in the weeks before. */
const LEAST_AVERAGE = 0.25

interface Churn {
  commits: number
  lastTouchedAt: string
}

/** Files that far more commits changed this week than in the weeks before; nothing without such weeks. */
export async function findChurnAnomalies(
  connectionId: string,
  multiplier: number,
  now: Date,
): Promise<FoundRisk[] | undefined> {
  const daysAgo = (days: number) => new Date(now.getTime() - days * DAY_MS).toISOString()
  const weekAgo = daysAgo(7)
  const thisWeek = new Map<string, Churn>()
  const before = new Map<string, Churn>()
  await readChangedPaths(connectionId, daysAgo(7 + 7 * WEEKS_BEFORE), now.toISOString(), (at, paths) => {
    for (const path of paths) {
      if (at >= weekAgo) count(thisWeek, path, at)
      if (at <= weekAgo) count(before, path, at)
    }
  })
  if (!before.size) return undefined
  const trailing = new Map(listMostChanged(before, MOST_TRAILING_PATHS))
  return listMostChanged(thisWeek, MOST_PATHS).flatMap(([path, { commits }]) => {
    const average = (trailing.get(path)?.commits ?? WEEKS_BEFORE * LEAST_AVERAGE) / WEEKS_BEFORE
    if (commits < FEWEST_COMMITS || commits <= average * multiplier) return []
    const trailingWeeklyAverage = round(average, 1)
    return [
      {
        kind: 'churn_anomaly',
        targetId: path,
        title: `${path} churned ${commits}× this week (trailing avg ${trailingWeeklyAverage.toFixed(1)}/wk)`,
        evidence: { path, commitsThisWeek: commits, trailingWeeklyAverage, multiplier },
      },
    ]
  })
}

function count(churn: Map<string, Churn>, path: string, at: string): void {
  churn.set(path, { commits: (churn.get(path)?.commits ?? 0) + 1, lastTouchedAt: at })
}

function listMostChanged(churn: ReadonlyMap<string, Churn>, limit: number): [path: string, churn: Churn][] {
  return [...churn]
    .sort(([, a], [, b]) => b.commits - a.commits || (b.lastTouchedAt > a.lastTouchedAt ? 1 : -1))
    .slice(0, limit)
}
