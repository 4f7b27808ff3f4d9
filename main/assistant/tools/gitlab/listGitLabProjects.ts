import { listSelectedGitLabProjectsFromDb } from '../../../store/gitlab/gitlabProjects'
import { defineTool } from '../tool'
import { requireWorkingGitLab } from './gitlabConnection'

export const listGitLabProjects = defineTool({
  name: 'list_gitlab_projects',
  description: 'List cached GitLab projects selected for sync.',
  parameters: {},
  run: () =>
    // Where a mirror lies on this machine is none of the model's business.
    listSelectedGitLabProjectsFromDb(requireWorkingGitLab().id).map(
      ({ mirrorPath, mirrorError, ...project }) => project,
    ),
})
