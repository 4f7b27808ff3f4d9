/** How far records are mirrored is kept under these prefixes, each followed by the record's id. */
export const syncScopes = {
  /** Of a project: how far its tickets are. */
  project: 'jira-project:',
  /** Of a project: when its tickets were last compared with Jira's. */
  reconcile: 'jira-reconcile:',
  /** Of a project: its boards, which have no table of their own. */
  boards: 'jira-boards:',
  /** Of a project: how far the status histories of its tickets are. */
  histories: 'jira-changelog:',
  /** Of a ticket. */
  comments: 'jira-comments:',
  /** Of a set of spaces, by their keys. */
  pages: 'confluence-pages:',
  /** Of a GitLab project: when its merge requests were last read. */
  mergeRequests: 'gitlab-mrs:',
  /** Of a GitLab project: what came of its last reading. */
  reading: 'gitlab-reading:',
}
