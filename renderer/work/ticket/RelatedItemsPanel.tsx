/*
 * Fetches what relates to one ticket and splits the reply by type into two lists, one for tickets
 * and one for docs. A list without entries is left out together with its heading. Clicks go back
 * to the parent through its callbacks, so the panel itself navigates nowhere.
 */
import { FileText } from 'lucide-react'
import type { ReactNode } from 'react'
import { Heading } from '../../foundation/components/Heading'
import { useNewestReply } from '../../foundation/useNewestReply'

interface RelatedItemsPanelProps {
  ticketId: string
  /** A ticket that the page doesn't hold is named, but can't be opened. */
  canOpenTicket: (ticketId: string) => boolean
  onOpenTicket: (ticketId: string) => void
  onOpenDoc: (docId: string) => void
}

/** Tickets and pages that are about the same, by their words or by what they mean. */
export function RelatedItemsPanel({
  ticketId,
  canOpenTicket,
  onOpenTicket,
  onOpenDoc,
}: RelatedItemsPanelProps) {
  // Until there is a reply the panel works with an empty list and so draws nothing, not even a
  // heading.
  const items = useNewestReply(ticketId, id => window.quartzMill.getRelatedItemsForTicket(id)) ?? []
  // An item whose type is neither 'ticket' nor 'doc' would end up in neither list.
  const tickets = items.filter(({ type }) => type === 'ticket')
  const docs = items.filter(({ type }) => type === 'doc')
  return (
    <>
      {tickets.length > 0 && (
        <RelatedItems title="Related tickets">
          {tickets.map(({ id, key, title }) => (
            <li key={id}>
              <RelatedRow title={title} onOpen={canOpenTicket(id) ? () => onOpenTicket(id) : undefined}>
                <span className="key">{key}</span>
              </RelatedRow>
            </li>
          ))}
        </RelatedItems>
      )}
      {docs.length > 0 && (
        <RelatedItems title="Related docs">
          {docs.map(({ id, title }) => (
            <li key={id}>
              <RelatedRow title={title} onOpen={() => onOpenDoc(id)}>
                <FileText />
              </RelatedRow>
            </li>
          ))}
        </RelatedItems>
      )}
    </>
  )
}

function RelatedItems({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="task-section">
      <header className="panel__head">
        <Heading line level={3} title={title} />
      </header>
      <ul className="related-items">{children}</ul>
    </section>
  )
}

interface RelatedRowProps {
  title: string
  /**
   * Left out for a ticket that canOpenTicket turns down; doc rows are given it each time.
   */
  onOpen?: () => void
  /** The key or icon before the title. */
  children: ReactNode
}

function RelatedRow({ title, onOpen, children }: RelatedRowProps) {
  const content = (
    <>
      {children}
      <span className="cut">{title}</span>
    </>
  )
  // A paragraph instead of a disabled button keeps a row that leads nowhere out of the tab order.
  if (!onOpen) return <p className="qm-row related-item">{content}</p>
  return (
    <button type="button" className="qm-row related-item" onClick={onOpen}>
      {content}
    </button>
  )
}
