/*
 * Connects and disconnects Jira; whatever else the table holds refuses with a message.
 */
import { jiraRequests } from '../../../shared/jira'
import { createJiraConnection, testJiraConnection } from '../../atlassian/jira/jiraConnection'
import { disconnectProvider, replaceConnection } from '../connectProvider'
import { type Handlers, notBuiltYet } from '../handler'

const { jiraConnect, jiraDisconnect, ...later } = jiraRequests

export const jiraHandlers: Handlers<typeof jiraRequests> = {
  jiraConnect: async input => {
    // The argument is awaited before the connection is built, so rejected credentials end the
    // request with nothing replaced.
    const connection = createJiraConnection(input, await testJiraConnection(input))
    return replaceConnection(connection, 'apiToken', input.apiToken)
  },
  jiraDisconnect: () => disconnectProvider('jira'),
  ...notBuiltYet(later, 'read from Jira'),
}
