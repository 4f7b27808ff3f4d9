/*
 * Draws one proposal as a card: a headline that folds its content in and out, notes of caution,
 * and the buttons to dismiss or apply it. The card keeps only the folded state itself. The
 * requests, the busy state and the removal of a resolved proposal are left to the parent, reached
 * through onApply and onDismiss. Applying passes through a confirmation first if the proposal
 * carries a sentAt.
 */
import { Check, ChevronRight, X } from 'lucide-react'
import { useState } from 'react'
import type { AgentProposal } from '../../../shared/assistant/proposals'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Button } from '../../foundation/components/Button'
import { useConfirm } from '../../foundation/components/useConfirm'
import { LineDiff } from '../../foundation/text/LineDiff'
import { WrittenText } from '../../foundation/text/WrittenText'

/**
 * The Record type demands a label for every kind, so a kind added to AgentProposal won't compile
 * until it has one here.
 */
const kindLabels: Record<AgentProposal['kind'], string> = {
  ticket_update: 'Ticket update',
  comment: 'Comment',
  doc_draft: 'Doc draft',
}

interface ProposalCardProps {
  proposal: AgentProposal
  /** The ticket that the proposal is for. Absent for a page. */
  currentTicket?: Ticket
  /** The proposal is a comment that customers will be able to read. */
  customersRead?: boolean
  /**
   * Blocks both buttons while a request for this proposal runs, so that it can't be applied and
   * dismissed at once.
   */
  busy: boolean
  onApply: () => void
  onDismiss: () => void
}

export function ProposalCard({
  proposal,
  currentTicket,
  customersRead,
  busy,
  onApply,
  onDismiss,
}: ProposalCardProps) {
  const { kind, rationale, contentMarkdown, sentAt } = proposal
  const [expanded, setExpanded] = useState(false)
  const { confirm, confirmation } = useConfirm()
  const headline = headlineOf(proposal)

  // Without a sentAt the condition is true at once, so onApply runs with no dialog. With one, the
  // answer is awaited, and cancelling ends here with nothing sent.
  async function apply() {
    const doubt = `${kind === 'comment' ? 'The comment' : 'The page'} may have arrived the first time. Applied again, it is there twice.`
    if (!sentAt || (await confirm(`Apply “${headline}” again?`, doubt, 'Apply again'))) onApply()
  }

  return (
    <article className="proposal">
      <header className="proposal__head">
        <button
          type="button"
          className="proposal__toggle"
          aria-expanded={expanded}
          onClick={() => setExpanded(!expanded)}
        >
          <ChevronRight className="proposal__chevron" />
          <span className="muted">{kindLabels[kind]}</span>
          <strong className="cut">{headline}</strong>
        </button>
        {rationale && <p className="proposal__rationale muted small">{rationale}</p>}
        {customersRead && <p className="proposal__note small">Customers can read this.</p>}
        {sentAt && (
          <p className="proposal__note small" data-tone="warn">
            It may be there: look before you apply it again.
          </p>
        )}
        <div className="proposal__actions">
          <Button small icon={X} disabled={busy} onClick={onDismiss}>
            Dismiss
          </Button>
          <Button small look="primary" icon={Check} busy={busy} onClick={apply}>
            Apply
          </Button>
        </div>
      </header>
      {expanded &&
        (kind === 'ticket_update' && currentTicket ? (
          <LineDiff current={currentTicket.description.body} proposed={contentMarkdown} />
        ) : (
          <div className="proposal__text selectable">
            <WrittenText content={contentMarkdown} />
          </div>
        ))}
      {confirmation}
    </article>
  )
}

/**
 * Names the target for a comment or ticket update, falling back from its label to its id. A page
 * has a title and perhaps a space: no title and "ENG" give "Untitled page → ENG", while a missing
 * space leaves no arrow behind.
 */
function headlineOf({ kind, title, spaceKey, targetLabel, targetId }: AgentProposal): string {
  if (kind !== 'doc_draft') return targetLabel ?? targetId ?? 'Unknown target'
  return [title ?? 'Untitled page', spaceKey].filter(Boolean).join(' → ')
}
