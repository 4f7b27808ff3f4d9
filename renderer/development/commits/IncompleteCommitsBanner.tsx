/*
 * Warns of stored commits with incomplete data and offers to repair or remove them. The hook does
 * the work and calls onChanged, through which the list of commits is read again.
 */
import { Trash2, Wrench } from 'lucide-react'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { LongTaskProgressBanner } from '../../foundation/components/LongTaskProgressBanner'
import { useIncompleteCommits } from './useIncompleteCommits'

/** The banner holds its own state, so that the list below isn't drawn anew for each step of a long repair. */
export function IncompleteCommitsBanner({ onChanged }: { onChanged: () => void }) {
  const { count, working, result, progress, clearProgress, confirmation, repair, remove } =
    useIncompleteCommits(onChanged)
  // Once nothing is incomplete the warning goes, but the outcome of the last action stays in a
  // banner of its own. Without an outcome nothing is drawn.
  if (count === 0) return result && <Banner tone={result.tone}>{result.text}</Banner>
  // While some commits remain, the outcome stands inside the warning. Removing is disabled during
  // a repair, so the two can't be started over each other.
  return (
    <>
      {progress && <LongTaskProgressBanner progress={progress} onDismiss={clearProgress} />}
      <Banner
        tone="warn"
        actions={
          <>
            <Button small icon={Wrench} busy={working} onClick={repair}>
              Repair from GitLab
            </Button>
            <Button small look="danger" icon={Trash2} disabled={working} onClick={remove}>
              Remove incomplete
            </Button>
          </>
        }
      >
        <span className="commit-data muted">Commit data</span> <strong>{count.toLocaleString()}</strong>{' '}
        cached commits have incomplete metadata (often from mirror ingest before a fix). Repair them from
        GitLab or remove them from the cache.
        {result && <p>{result.text}</p>}
      </Banner>
      {confirmation}
    </>
  )
}
