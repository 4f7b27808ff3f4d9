const TICKETS = ['read:jira-user', 'read:jira-work', 'write:jira-work']
const BOARDS = [
  'read:board-scope:jira-software',
  'read:board-scope.admin:jira-software',
  'read:sprint:jira-software',
  'read:project:jira',
  'read:issue-details:jira',
  'read:jql:jira',
]
const ORDER = 'write:issue:jira-software'

/** Whether a 401 of Atlassian's gateway refuses a good token only because it lacks a scope. */
export const tellsMissingScope = (bodyText: string) => /scope does not match/i.test(bodyText)

/**
 * Names all scopes, whichever is missing: they can't be added to a token, and nobody wants to make a new one for each
 * refusal.
 */
export const MISSING_SCOPE = `The Jira API token lacks a scope. Make one with ${TICKETS.join(', ')}; for boards and sprints also ${BOARDS.join(', ')}; for the backlog's order also ${ORDER}.`
