/*
 * Shows banners in their tones, progress banners for a long task, and empty states with and
 * without a title. All of it is fixed data; the two progress banners pass theirs through
 * buildLongTaskProgress first.
 */
import { buildLongTaskProgress } from '../../../shared/sync/longTasks'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { LongTaskProgressBanner } from '../../foundation/components/LongTaskProgressBanner'

export const title = 'News'
export const order = 5

/**
 * Passed as a dismiss or cancel handler that changes nothing, so a banner stays in place after the
 * press.
 */
const ignore = () => {}
/**
 * Base for both progress banners. The first uses it as it is, at 1742 of 2810, about 62 percent;
 * the second spreads it and overrides phase, message and detail, so the failed task keeps the same
 * id, title and counts.
 */
const task = {
  taskId: 'embeddings:backfill',
  title: 'Semantic index',
  message: 'Embedding tickets',
  current: 1742,
  total: 2810,
}

export function Section() {
  return (
    <>
      <div className="gallery__frame">
        <Banner tone="ok" onDismiss={ignore}>
          PAY-1468 moved in Jira.
        </Banner>
        <Banner tone="info">Syncing in the background.</Banner>
        <Banner tone="warn" actions={<Button small>Backfill</Button>}>
          214 commits have no line statistics yet.
        </Banner>
        <Banner tone="bad" onDismiss={ignore}>
          GitLab sync failed: GitLab API failed (502): Bad Gateway
        </Banner>
        <LongTaskProgressBanner progress={buildLongTaskProgress(task)} onCancel={ignore} />
        <LongTaskProgressBanner
          progress={buildLongTaskProgress({
            ...task,
            phase: 'error',
            message: 'OpenRouter refused the key.',
            detail: '3 tickets failed',
          })}
          onDismiss={ignore}
        />
      </div>
      <Banner tone="bad" boxed>
        Jira refused the token. Make a new one and try again.
      </Banner>
      <div className="gallery__columns">
        <EmptyState title="No document chosen" actions={<Button>Refresh docs</Button>}>
          Pick a page on the left to read it here.
        </EmptyState>
        <EmptyState>Nothing assigned to you is open.</EmptyState>
      </div>
    </>
  )
}
