/** How far records are mirrored is kept under these prefixes, each followed by the record's id. */
export const syncScopes = {
  /** With a project's id: up to when its tickets are mirrored. */
  project: 'jira-project:',
  /** With a project's id: when its tickets were last compared with Jira's. */
  reconcile: 'jira-reconcile:',
  /** With a project's id: up to when the status histories of its tickets are mirrored. */
  histories: 'jira-changelog:',
  /** With a project's id: its boards, which have no table of their own. */
  boards: 'jira-boards:',
  /** With a ticket's id: when its comments were last read. */
  comments: 'jira-comments:',
  /** With the keys of some spaces: up to when their pages are mirrored. */
  pages: 'confluence-pages:',
  /** With a GitLab project's id: when its merge requests were last read. */
  mergeRequests: 'gitlab-mrs:',
  /** With a GitLab project's id: what came of its last reading. */
  reading: 'gitlab-reading:',
}
