import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { BacklogQueueSection } from './BacklogQueueSection'
import type { BacklogQueueState } from './useBacklogQueue'

interface BacklogQueueProps {
  queue: BacklogQueueState
  /** There is no ticket at all, not just none that passes the filters. */
  empty: boolean
  jiraConnected: boolean
  /** What a sync is doing that may bring the first tickets. */
  syncStep?: string
  selectedTicketId?: string
  onSelectTicket: (ticketId: string) => void
}

/** A section for each sprint that isn't over, and one for the backlog, each in the order in which the team works. */
export function BacklogQueue({
  queue,
  empty,
  jiraConnected,
  syncStep,
  selectedTicketId,
  onSelectTicket,
}: BacklogQueueProps) {
  const { sections, collapsedIds, toggleSection, reorderMessage, reorderNews, rowMoves } = queue
  if (empty && syncStep) return <EmptyState title="Syncing sprints and tasks">{syncStep}</EmptyState>
  if (empty)
    return (
      <EmptyState title="No backlog items yet">
        {jiraConnected
          ? 'Run Sync Jira to load sprint queues and unscheduled work.'
          : 'Connect Jira to sync backlog items.'}
      </EmptyState>
    )

  return (
    <>
      <SpokenNews text={reorderNews} />
      {reorderMessage && <Banner tone="bad">{reorderMessage}</Banner>}
      <div className="backlog-sections qm-scroll">
        {sections.map(section => (
          <BacklogQueueSection
            key={section.id}
            section={section}
            collapsed={collapsedIds.has(section.id)}
            onToggle={toggleSection}
            selectedTicketId={selectedTicketId}
            onSelectTicket={onSelectTicket}
            rowMoves={rowMoves}
          />
        ))}
      </div>
    </>
  )
}
