/*
 * Shows a draft that has become a ticket as one line, with its key as a button that opens the
 * ticket. Without a key only the title is shown.
 */
import { Check } from 'lucide-react'
import { useContext } from 'react'
import type { BrainstormTicketDraft } from '../../../../shared/assistant/brainstorm'
import { AgentCitationsContext } from '../../../foundation/text/AgentCitationsContext'

/** A draft that has become a ticket. */
export function CreatedDraft({ draft: { jiraKey, title } }: { draft: BrainstormTicketDraft }) {
  // May be missing from the context, and then a click on the key does nothing.
  const { openTicketKey } = useContext(AgentCitationsContext)
  return (
    <p className="brainstorm-draft--created">
      <Check />
      {jiraKey && (
        <button type="button" className="agent-citation" onClick={() => openTicketKey?.(jiraKey)}>
          {jiraKey}
        </button>
      )}
      <span className="cut">{title}</span>
    </p>
  )
}
