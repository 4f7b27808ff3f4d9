/*
 * Measures the insights on a store whose dates are first rewritten to fill the last 180 days. The
 * total time of the 90-day analytics is one figure; the longest wait behind it, behind a radar
 * pass and behind a team's activity are the others. Dates, identity links and the team are written
 * straight to the open store before the first round, and the measured calls read them from there.
 */
import { runAnalyticsQuery } from '../../../main/insights/analytics/runAnalyticsQuery'
import { runRiskRadarPass } from '../../../main/insights/radar/runRiskRadarPass'
import { buildTeamActivity } from '../../../main/insights/teamActivity'
import { getDb, inTransaction } from '../../../main/store/database'
import { setTeamMembers } from '../../../main/store/teams/teamMembers'
import { createTeam } from '../../../main/store/teams/teams'
import { filledDataFolder, openStoreIn } from '../dataFolders'
import { benchSizes, GITLAB, JIRA } from '../fillStore'
import { longestHold, median, timeOf } from '../measure'
import type { Area } from '../printArea'

const ROUNDS = 9
const COMMITS = 50_000
const LONGEST_HOLD_MS = 50

/** The figures of a busy quarter: all moves and commits lie in it, or in the one that it is compared with. */
export async function benchInsights(): Promise<Area> {
  openStoreIn(filledDataFolder())
  workForTwoQuarters()
  const teamId = createBenchTeam()
  const query = () => runAnalyticsQuery({ timeScope: '90d' })
  // The analytics query stands here too, because its total time and the longest stretch it holds
  // up others are separate figures. Every work keeps its own list of holds, one for each round.
  const works = [
    { name: 'them', run: query },
    { name: 'a radar pass', run: () => runRiskRadarPass('default', new Date()) },
    { name: 'what ten people did in two weeks', run: () => buildTeamActivity(teamId, new Date()) },
  ].map(work => ({ ...work, holds: [] as number[] }))
  const times: number[] = []
  // A round runs everything once, so a slow spell of the machine touches all the figures alike and
  // the medians can drop it.
  for (let round = 0; round < ROUNDS; round += 1) {
    times.push(await timeOf(query))
    for (const { run, holds } of works) holds.push(await longestHold(run))
  }
  const tickets = benchSizes.tickets.toLocaleString('en')
  const moves = benchSizes.events.toLocaleString('en')
  return {
    title: `Insights: ${tickets} tickets, ${moves} moves and ${COMMITS.toLocaleString('en')} commits`,
    rows: [
      { name: 'the analytics of 90 days', ours: median(times), most: 400 },
      ...works.map(({ name, holds }) => ({
        name: `the longest wait behind ${name}`,
        ours: median(holds),
        most: LONGEST_HOLD_MS,
      })),
    ],
  }
}

/**
 * The window of 336 hours is 14 days, the two weeks that the row's name speaks of.
 */
function createBenchTeam(): string {
  const { id } = createTeam('default', {
    name: 'Team',
    jiraConnectionId: JIRA,
    jiraProjectId: `${JIRA}:project:1`,
    gitlabConnectionId: GITLAB,
    gitlabProjectIds: [1, 2, 3, 4].map(number => `${GITLAB}:gitlab-project:${number}`),
    activityWindowHours: 336,
    audioEnabled: false,
    transcriptionEnabled: false,
  })
  // The members are Jira users 0 to 9. Their GitLab accounts are known through the identity links
  // that workForTwoQuarters writes.
  setTeamMembers(
    id,
    Array.from({ length: 10 }, (_, index) => ({
      displayName: `Person ${index}`,
      jiraUserId: `${JIRA}:user:${index}`,
      sortOrder: index,
    })),
  )
  return id
}

/**
 * Spreads the dates of commits, moves and tickets over two quarters, and ties each GitLab user to
 * the Jira user with the same number.
 */
function workForTwoQuarters(): void {
  // Builds an SQL expression for a time 60 to 15,552,059 seconds ago; 15,552,000 seconds are 180
  // days. With step 7919, row 1 lies 7,979 seconds back. Row 2000 gives 15,838,000, which wraps to
  // 286,000 and so lies 286,060 seconds back, a little over three days. Neighbouring rows land
  // hours apart, yet a row's offset is the same in every run.
  const time = (step: number) =>
    `strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-' || (rowid * ${step} % 15552000 + 60) || ' seconds')`
  // Rows beyond the first 50,000 commits go first, so the updates don't touch them. A link takes
  // the GitLab user's id as its own, and the Jira id comes from swapping the prefix, which works
  // only while both kinds of user are numbered alike.
  inTransaction(() =>
    getDb().exec(`
      DELETE FROM git_commits WHERE rowid > ${COMMITS};
      UPDATE git_commits SET author_user_id = NULL, committed_at = ${time(7919)};
      UPDATE ticket_status_events SET created_at = ${time(104_729)};
      UPDATE tickets SET updated_at = ${time(1299)};
      INSERT INTO identity_links (id, quartzmill_workspace_id, jira_connection_id, jira_user_id,
                                  gitlab_connection_id, gitlab_user_id, link_source, created_at, updated_at)
      SELECT id, 'default', '${JIRA}', replace(id, '${GITLAB}:gitlab-user', '${JIRA}:user'), '${GITLAB}', id,
             'manual', '', '' FROM gitlab_users;`),
  )
}
