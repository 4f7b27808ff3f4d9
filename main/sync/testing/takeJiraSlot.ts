import { type SyncCancellation, withJiraSyncSlot } from '../syncRegistry'

/** Takes a workspace's place for a Jira sync, as a running one does, until `free` is called. */
export function takeJiraSlot(workspaceId: string): { cancellation: SyncCancellation; free(): Promise<void> } {
  let cancellation!: SyncCancellation
  let end!: () => void
  const running = withJiraSyncSlot(workspaceId, given => {
    cancellation = given
    return new Promise<void>(resolve => {
      end = resolve
    })
  })
  return {
    cancellation,
    free() {
      end()
      return running
    },
  }
}
