/** What one run of a setup sync remembers until it ends. */
export interface SetupRun {
  deviceId: string
  /** Workspaces that came down in this run: one that is deleted later in the history leaves nothing behind. */
  arrived: Set<string>
  /** Whether everything since the beginning of the account's history is being read. */
  fromStart: boolean
  /** A workspace came back whose earlier changes were passed by. */
  missedChanges: boolean
}
