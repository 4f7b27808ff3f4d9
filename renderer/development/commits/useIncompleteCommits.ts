/*
 * Counts the incomplete commits in the local cache and lets the user repair or remove them. Both
 * actions go through one helper, which marks the work as running, performs it, tells the caller,
 * counts again and leaves a result text for success or failure. Removal waits for a confirmation
 * first.
 */
import { useEffect, useState } from 'react'
import { longTaskIds } from '../../../shared/sync/longTasks'
import { useConfirm } from '../../foundation/components/useConfirm'
import { useLongTaskProgress } from '../../foundation/components/useLongTaskProgress'
import { failureText } from '../../foundation/failureText'

interface Repair {
  incompleteBefore: number
  repaired: number
  remaining: number
}

/**
 * With 10 before, 7 repaired and 3 remaining, the text begins "Repaired 7 of 10 incomplete
 * commits. 3 still incomplete". With none remaining, the total is left out.
 */
export function describeRepair({ incompleteBefore, repaired, remaining }: Repair): string {
  if (remaining === 0) return `Repaired ${repaired} incomplete commits.`
  return `Repaired ${repaired} of ${incompleteBefore} incomplete commits. ${remaining.toLocaleString()} still incomplete — try Sync GitLab or Remove incomplete.`
}

/** Commits stored without their title or author, and what can be done about them. */
export function useIncompleteCommits(onChanged: () => void) {
  const [count, setCount] = useState(0)
  const [working, setWorking] = useState(false)
  const [result, setResult] = useState<{ tone: 'ok' | 'bad'; text: string }>()
  const { progress, clearProgress } = useLongTaskProgress(longTaskIds.repairCommits)
  const { confirm, confirmation } = useConfirm()

  const readCount = async () => {
    const stats = await window.quartzMill.getGitLabIncompleteCommitsStats()
    setCount(stats.count)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: counted once, then after each change made here
  useEffect(() => {
    // A failed first count shows no message, and the count stays 0.
    readCount().catch(() => {})
  }, [])

  // The text that run resolves to becomes the success message. An error is caught here, so working
  // is cleared after either outcome.
  async function change(run: () => Promise<string>, fallback: string) {
    setWorking(true)
    setResult(undefined)
    try {
      const text = await run()
      onChanged()
      await readCount()
      setResult({ tone: 'ok', text })
    } catch (error) {
      setResult({ tone: 'bad', text: failureText(error, fallback) })
    }
    setWorking(false)
  }

  return {
    count,
    working,
    result,
    progress,
    clearProgress,
    confirmation,
    async repair() {
      clearProgress()
      const repair = async () => describeRepair(await window.quartzMill.repairGitLabIncompleteCommits())
      await change(repair, 'Unable to repair commits.')
    },
    async remove() {
      const question = `Remove ${count.toLocaleString()} incomplete commits from the local cache? This cannot be undone.`
      // Declining returns before change(), so an earlier result stays in place.
      if (!(await confirm('Remove incomplete', question, 'Remove commits'))) return
      await change(async () => {
        const { removed } = await window.quartzMill.removeGitLabIncompleteCommits()
        return `Removed ${removed.toLocaleString()} incomplete commits.`
      }, 'Unable to remove commits.')
    },
  }
}
