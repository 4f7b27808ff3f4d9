/** While a Jira sync runs, cancelling it stops every other request to Jira and Confluence as well. */
export function isSyncCancelled(error: unknown): boolean {
  return error instanceof Error && error.message === 'Sync cancelled.'
}
