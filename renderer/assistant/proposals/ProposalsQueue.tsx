import './proposals.css'
import type { AgentProposal } from '../../../shared/assistant/proposals'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { Heading } from '../../foundation/components/Heading'
import { News } from '../../foundation/components/News'
import { useFocusAfterWork } from '../../foundation/layers/useFocusAfterWork'
import { LinkedText } from '../../foundation/text/LinkedText'
import { ProposalCard } from './ProposalCard'
import { type ProposalNews, useProposals } from './useProposals'

export interface ProposalsQueueProps {
  /** The tickets of the active space. Proposals for other tickets are shown once their space is active. */
  tickets: readonly Ticket[]
  /** Whether the ticket belongs to a service project, whose customers read its comments. */
  customersRead?: (ticket: Ticket) => boolean
  onProposalResolved: (proposal: AgentProposal) => void
  /** Takes news that the queue can't show any more, because it is empty or another view is open. */
  onNews: (news: ProposalNews) => void
}

/** The assistant's proposals. None of them reaches Jira or Confluence before a person applies it here. */
export function ProposalsQueue(props: ProposalsQueueProps) {
  const { proposals, busyIds, news, apply, dismiss } = useProposals(props)
  const queue = useFocusAfterWork<HTMLElement>(proposals.some(({ id }) => busyIds.has(id)))
  if (proposals.length === 0) return null
  return (
    <section ref={queue} className="panel proposals">
      <header className="panel__head">
        <Heading line level={3} label="Review" title={`Agent proposals (${proposals.length})`} />
      </header>
      <News>
        {news && (
          <Banner inNews tone={news.kind === 'error' ? 'bad' : 'info'}>
            <LinkedText text={news.text} />
          </Banner>
        )}
      </News>
      {proposals.map(proposal => {
        const ticket = props.tickets.find(({ id }) => id === proposal.targetId)
        return (
          <ProposalCard
            key={proposal.id}
            proposal={proposal}
            currentTicket={ticket}
            customersRead={proposal.kind === 'comment' && !!ticket && props.customersRead?.(ticket)}
            busy={busyIds.has(proposal.id)}
            onApply={() => apply(proposal.id)}
            onDismiss={() => dismiss(proposal.id)}
          />
        )
      })}
    </section>
  )
}
