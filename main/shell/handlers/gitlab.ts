import { gitlabRequests } from '../../../shared/gitlab'
import { createGitLabConnection, testGitLabConnection } from '../../gitlab/connectGitLab'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { cancelGitLabSync } from '../../sync/syncRegistry'
import { disconnectProvider, replaceConnection } from '../connectProvider'
import { type Handlers, notBuiltYet } from '../handler'

const { gitlabConnect, gitlabDisconnect, gitlabCancelSync, ...later } = gitlabRequests

export const gitlabHandlers: Handlers<typeof gitlabRequests> = {
  gitlabConnect: async input => {
    const connection = createGitLabConnection(await testGitLabConnection(input))
    return replaceConnection(connection, 'personalAccessToken', input.personalAccessToken)
  },
  gitlabDisconnect: () => disconnectProvider('gitlab'),
  gitlabCancelSync: () => ({ cancelled: cancelGitLabSync(getActiveWorkspaceId()) }),
  ...notBuiltYet(later, 'read projects and commits from GitLab'),
}
