/*
 * Builds a whole project record from a number alone; `changes` is spread last, so whatever a test
 * names there replaces the sample's value.
 */
import type { GitLabProjectRecord } from '../gitlab/gitlabProjects'
import { gitlabProjectId } from '../gitlab/recordIds'

/** For tests: a project of connection "g". */
export function sampleGitLabProject(
  number: number,
  changes: Partial<GitLabProjectRecord> = {},
): GitLabProjectRecord {
  // Shared by `source.url` and `webUrl`; changing `webUrl` alone leaves the address in `source` as
  // it was.
  const webUrl = `https://git.example/team/project-${number}`
  return {
    id: gitlabProjectId('g', String(number)),
    source: { providerId: 'gitlab', externalId: String(number), url: webUrl },
    pathWithNamespace: `team/project-${number}`,
    name: `Project ${number}`,
    webUrl,
    selected: false,
    mirrorStatus: 'none',
    ...changes,
  }
}
