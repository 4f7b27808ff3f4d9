import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { isSecureAddress } from '../../http/isSecureAddress'

/** Where git finds a project's repository. Git writes this address down, so the token comes by another way. */
export function authenticatedCloneUrl({ cloneUrlHttps = '' }: GitLabProject): string {
  if (!isSecureAddress(cloneUrlHttps)) throw new Error('This project has no HTTPS clone URL.')
  const url = new URL(cloneUrlHttps)
  url.username = 'oauth2'
  url.password = ''
  return url.href
}
