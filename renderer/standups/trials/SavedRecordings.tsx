/*
 * Shows how many recordings are stored and how much room they take, and deletes them after a
 * confirmation. The row is hidden while the numbers load and when the count is 0, but a failure is
 * shown independently of it.
 */
import { useState } from 'react'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { useConfirm } from '../../foundation/components/useConfirm'
import { useAttempt } from '../../foundation/useAttempt'
import { useNewestReply } from '../../foundation/useNewestReply'
import { countOf } from '../../model/countOf'
import { formatBytes } from './formatBytes'

export function SavedRecordings() {
  const [cleared, setCleared] = useState(0)
  const saved = useNewestReply(cleared, () => window.quartzMill.getTranscriptRecordingsStats())
  const { confirm, confirmation } = useConfirm()
  const { running, failure, attempt } = useAttempt()
  const clear = async () => {
    const question = 'Delete all saved standup audio recordings? Transcript text is kept.'
    // Declining ends here, before anything is deleted or read again.
    if (!(await confirm('Clear recordings', question, 'Delete recordings'))) return
    await attempt(window.quartzMill.clearTranscriptRecordings, 'Unable to delete the recordings.')
    // A new key makes useNewestReply fetch the numbers again, so the row disappears once nothing
    // is stored.
    setCleared(count => count + 1)
  }
  return (
    <>
      {saved && saved.count > 0 && (
        <div className="speech-trial__recordings">
          <span className="muted">
            {countOf(saved.count, 'saved recording')} · {formatBytes(saved.bytes)}
          </span>
          <Button small busy={running} onClick={clear}>
            Clear recordings
          </Button>
        </div>
      )}
      {failure && (
        <Banner boxed tone="bad">
          {failure}
        </Banner>
      )}
      {confirmation}
    </>
  )
}
