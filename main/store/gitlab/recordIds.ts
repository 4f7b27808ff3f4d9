/** The ids of mirrored records: GitLab's own, made distinct between connections and between projects. */

export const gitlabProjectId = (connectionId: string, externalId: string) =>
  `${connectionId}:gitlab-project:${externalId}`

export const gitCommitId = (connectionId: string, projectExternalId: string, sha: string) =>
  `${connectionId}:git-commit:${projectExternalId}:${sha}`

/** Project members have a number. Someone known from commits alone has their e-mail address, else their name. */
export const gitlabUserId = (connectionId: string, externalId: string) =>
  `${connectionId}:gitlab-user:${externalId}`

export const mergeRequestId = (connectionId: string, projectExternalId: string, iid: number) =>
  `${connectionId}:gitlab-mr:${projectExternalId}:${iid}`
