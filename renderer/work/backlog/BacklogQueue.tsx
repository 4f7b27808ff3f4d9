import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { BacklogQueueSection } from './BacklogQueueSection'
import type { BacklogQueueState } from './useBacklogQueue'

interface BacklogQueueProps {
  queue: BacklogQueueState
  /** Without any ticket at all, not just without one that passes the filters. */
  empty: boolean
  jiraConnected: boolean
  /** What a sync is doing that may bring the first ones. */
  syncStep?: string
  selectedTicketId?: string
  onSelectTicket: (ticketId: string) => void
}

/** Sprint after sprint, then the backlog: what the team works on, in its order. */
export function BacklogQueue({
  queue,
  empty,
  jiraConnected,
  syncStep,
  selectedTicketId,
  onSelectTicket,
}: BacklogQueueProps) {
  const { sections, filters: _, collapsedIds, toggleSection, reorderMessage, reorderNews, ...drag } = queue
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
            {...drag}
          />
        ))}
      </div>
    </>
  )
}
