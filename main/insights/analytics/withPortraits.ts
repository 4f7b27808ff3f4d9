/*
 * Copies an analytics result with `avatarUrl` filled in on the rows of its seven lists of people.
 * Pictures come from stored Jira and GitLab users, so a row needs a `jiraUserId` or `gitlabUserId`
 * to gain one. The result passed in isn't changed.
 */
import type { AnalyticsQueryResult } from '../../../shared/insights/analytics'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listGitLabUsersFromDb } from '../../store/gitlab/gitlabUsers'
import { findUserFromDb } from '../../store/jira/jiraUsers'

interface Person {
  jiraUserId?: string
  gitlabUserId?: string
  avatarUrl?: string
}

/** Adds the people's pictures for the page. The assistant reads the same figures without them. */
export function withPortraits(result: AnalyticsQueryResult): AnalyticsQueryResult {
  const gitlab = findConnectionForActiveWorkspace('gitlab')
  // Without a GitLab connection this Map is empty, and pictures can come from Jira alone.
  const gitlabUsers = new Map(gitlab && listGitLabUsersFromDb(gitlab.id).map(user => [user.id, user]))
  const portray = <Row extends Person>(rows: readonly Row[]): Row[] =>
    rows.map(row => {
      const { jiraUserId = '', gitlabUserId = '' } = row
      // A Jira picture wins where a person has both.
      const avatarUrl = findUserFromDb(jiraUserId)?.avatarUrl ?? gitlabUsers.get(gitlabUserId)?.avatarUrl
      // A row without a found picture is passed on as the same object.
      return avatarUrl ? { ...row, avatarUrl } : row
    })
  return {
    ...result,
    contributorLoad: portray(result.contributorLoad),
    commitsByVolume: portray(result.commitsByVolume),
    commitsDailyAverage: portray(result.commitsDailyAverage),
    linesTotal: portray(result.linesTotal),
    linesDailyAverage: portray(result.linesDailyAverage),
    ticketsAssigned: portray(result.ticketsAssigned),
    ticketsCompleted: portray(result.ticketsCompleted),
  }
}
