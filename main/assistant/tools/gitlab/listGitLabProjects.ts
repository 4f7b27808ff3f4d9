import { listSelectedGitLabProjectsFromDb } from '../../../store/gitlab/gitlabProjects'
import { defineTool } from '../tool'
import { requireWorkingGitLab } from './gitlabConnection'

export const listGitLabProjects = defineTool({
  name: 'list_gitlab_projects',
  description: 'List cached GitLab projects selected for sync.',
  parameters: {},
  run: () =>
    // Folders of this machine are nobody else's business.
    listSelectedGitLabProjectsFromDb(requireWorkingGitLab().id).map(
      ({ mirrorPath, mirrorError, ...project }) => project,
    ),
})
