import { useState } from 'react'
import { longTaskIds } from '../../../shared/sync/longTasks'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { LongTaskProgressBanner } from '../../foundation/components/LongTaskProgressBanner'
import { useLongTaskProgress } from '../../foundation/components/useLongTaskProgress'

interface CommitStatsBannerProps {
  missing: number
  /** The only repository in scope. Without it, the line counts of all selected ones are read. */
  projectId?: string
  onRefreshed: () => void
}

/** Offers to read the line counts that commits lack, and tells how it goes. */
export function CommitStatsBanner({ missing, projectId, onRefreshed }: CommitStatsBannerProps) {
  const { progress, clearProgress } = useLongTaskProgress(longTaskIds.commitLineStats)
  const [working, setWorking] = useState(false)

  async function refresh() {
    setWorking(true)
    clearProgress()
    try {
      await window.quartzMill.backfillAnalyticsCommitStats({ gitlabProjectId: projectId })
      onRefreshed()
    } catch {
      // The progress banner shows why it failed.
    } finally {
      setWorking(false)
    }
  }

  if (progress) return <LongTaskProgressBanner progress={progress} onDismiss={clearProgress} />
  if (missing === 0) return null
  return (
    <Banner
      tone="warn"
      actions={
        <Button small busy={working} onClick={refresh}>
          Refresh stats
        </Button>
      }
    >
      {missing.toLocaleString()} commits in this window are missing line stats.
    </Banner>
  )
}
