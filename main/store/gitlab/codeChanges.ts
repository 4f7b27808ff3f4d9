import { statement } from '../database'

/** Whether commits, merge requests or their links to tickets have changed since this was last asked. */
export function takeCodeChanges(): boolean {
  return statement('UPDATE code_changes SET has_changed = 0 WHERE has_changed = 1').run().changes > 0
}
