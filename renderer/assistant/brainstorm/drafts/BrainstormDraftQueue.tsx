/*
 * Lists the drafts of a session in their given order, each as a card to work on or, once it is a
 * ticket, as a short line. The list is owned by the parent. A card reports its changed draft or
 * its dismissal, and this component turns that into a change of the whole list.
 */
import type { BrainstormTicketDraft } from '../../../../shared/assistant/brainstorm'
import type { Project } from '../../../../shared/jira/jiraProjects'
import { CopyButton } from '../../../foundation/components/CopyButton'
import { EmptyState } from '../../../foundation/components/EmptyState'
import { Heading } from '../../../foundation/components/Heading'
import { SpokenNews } from '../../../foundation/components/SpokenNews'
import { CreatedDraft } from './CreatedDraft'
import { DraftCard } from './DraftCard'
import { buildBrainstormDraftsMarkdown } from './draftMarkdown'
import { useNewTitles } from './useNewTitles'

interface BrainstormDraftQueueProps {
  sessionTitle: string
  drafts: readonly BrainstormTicketDraft[]
  jiraProjects: readonly Project[]
  /**
   * Takes a function and not a new list, so that a card whose request took a while changes the
   * list as it is by then, not as it was when the request began.
   */
  onDraftsChange: (change: (drafts: BrainstormTicketDraft[]) => BrainstormTicketDraft[]) => void
  onTicketCreated: () => void
}

/** Tickets that the assistant has drafted. It creates none of them in Jira: people do. */
export function BrainstormDraftQueue({
  sessionTitle,
  drafts,
  jiraProjects,
  onDraftsChange,
  onTicketCreated,
}: BrainstormDraftQueueProps) {
  // Titles for a screen reader to speak, since new drafts appear while the focus is elsewhere.
  const newTitles = useNewTitles(drafts)
  return (
    <section className="brainstorm-part">
      <header className="panel__head">
        <Heading line level={3} label="Drafts" title="Ticket drafts" />
        {drafts.length > 0 && (
          <div className="push">
            <CopyButton
              label="Copy all drafts as Markdown"
              text={buildBrainstormDraftsMarkdown(sessionTitle, drafts)}
            />
          </div>
        )}
      </header>
      <SpokenNews text={newTitles} />
      <div className="brainstorm-drafts">
        {drafts.length === 0 && (
          <EmptyState>
            No drafts yet. The assistant proposes ticket drafts here as ideas take shape — review and create
            them in Jira yourself.
          </EmptyState>
        )}
        {drafts.map(draft =>
          draft.status === 'created' ? (
            <CreatedDraft key={draft.id} draft={draft} />
          ) : (
            <DraftCard
              key={draft.id}
              draft={draft}
              jiraProjects={jiraProjects}
              onChange={changed => {
                // Replaced by id, so the order stays, and a draft that has meanwhile left the list
                // isn't brought back.
                onDraftsChange(all => all.map(each => (each.id === changed.id ? changed : each)))
                // With this status the next render puts a CreatedDraft in the card's place. Saved
                // edits come through here too, hence the check.
                if (changed.status === 'created') onTicketCreated()
              }}
              onDismissed={() => onDraftsChange(all => all.filter(({ id }) => id !== draft.id))}
            />
          ),
        )}
      </div>
    </section>
  )
}
