/*
 * Draws the selected ticket in a drawer over the page: the editor, and within it the panels about
 * the code and related items. Nothing is kept here; the ticket, the width and the open flag come
 * from the state, and each change goes back through an action. The notice of the shell is drawn in
 * this drawer while it is open and in ShellBanners while it is closed, so it shows in one place at
 * a time.
 */
import type { RefObject } from 'react'
import { TicketDevelopmentPanel } from '../../development/ticket/TicketDevelopmentPanel'
import { TicketTruthPanel } from '../../insights/truth/TicketTruthPanel'
import { RelatedItemsPanel } from '../../work/ticket/RelatedItemsPanel'
import { TaskDetail } from '../../work/ticket/TaskDetail'
import { defaultTicketDrawerWidth, TicketDetailDrawer } from '../../work/ticket/TicketDetailDrawer'
import { AppNotice, type AppNoticeProps } from '../layout/AppNotice'
import { ViewBoundary } from '../layout/ViewBoundary'
import { customersRead, gitlabConnected, jiraConnected, lastSyncedAt, selectedTicket } from '../state/derive'

interface TicketDrawerHostProps extends AppNoticeProps {
  /**
   * Canvas passes the ref of its main element, the same element in which the drawer is drawn.
   */
  anchorRef: RefObject<HTMLElement | null>
}

export function TicketDrawerHost({ state, actions, isNoticeTold, anchorRef }: TicketDrawerHostProps) {
  const ticket = selectedTicket(state)
  // A closed drawer is not the same as none: while a ticket is selected the drawer stays mounted
  // and is told open={false}. It is taken away only when no ticket is selected or a standup is
  // being presented.
  if (!ticket || state.standupPresentationActive) return null
  // One GitLab sync time serves both the truth panel and the development panel, so the two can't
  // disagree about how old the code data is.
  const codeSyncedAt = lastSyncedAt(state, 'gitlab')
  // The inner boundary is keyed by the ticket, so a fault in the panels of one ticket doesn't stay
  // for the next one.
  return (
    <TicketDetailDrawer
      ticket={ticket}
      anchorRef={anchorRef}
      open={state.ticketDrawerOpen}
      width={state.ticketDrawerWidth ?? defaultTicketDrawerWidth}
      onWidthChange={actions.setTicketDrawerWidth}
      onClose={actions.closeTicketDrawer}
    >
      {state.ticketDrawerOpen && <AppNotice state={state} actions={actions} isNoticeTold={isNoticeTold} />}
      <ViewBoundary>
        <TaskDetail
          ticket={ticket}
          comments={state.comments}
          commentState={state.commentState}
          commentMessage={state.commentMessage}
          customersRead={customersRead(state, ticket)}
          onClose={actions.closeTicketDrawer}
          onAskAgent={actions.handleAskAboutTicket}
          onBrainstorm={actions.handleBrainstormFromTicket}
          onRefreshComments={actions.refreshSelectedComments}
          onAddComment={actions.addSelectedComment}
          onUpdateTicket={actions.updateSelectedTicket}
        >
          {/* A fault in one of them leaves the editor as it is. */}
          <ViewBoundary key={`panels ${ticket.id}`}>
            <TicketTruthPanel ticket={ticket} syncedAt={codeSyncedAt} />
            <TicketDevelopmentPanel
              ticket={ticket}
              gitlabConnected={gitlabConnected(state)}
              syncedAt={codeSyncedAt}
              jiraConnected={jiraConnected(state)}
              onOpenCommit={actions.handleOpenCommitInInspector}
            />
            <RelatedItemsPanel
              ticketId={ticket.id}
              canOpenTicket={ticketId => state.tickets.some(({ id }) => id === ticketId)}
              onOpenTicket={actions.openTicketDetail}
              onOpenDoc={actions.openRelatedDoc}
            />
          </ViewBoundary>
        </TaskDetail>
      </ViewBoundary>
    </TicketDetailDrawer>
  )
}
