/*
 * Arranges the resources, the ticket drafts and the notes of one session and gives each part just
 * the props it uses. It holds no state: data comes down from the session view, and changes go back
 * up through the callbacks.
 */
import type {
  BrainstormResource,
  BrainstormSession,
  BrainstormTicketDraft,
} from '../../../shared/assistant/brainstorm'
import type { Project } from '../../../shared/jira/jiraProjects'
import { AttachedResources } from './AttachedResources'
import { BrainstormDraftQueue } from './drafts/BrainstormDraftQueue'
import { SessionNotes } from './SessionNotes'
import type { ChangeResources } from './useBrainstormSession'

interface BrainstormContextSidebarProps {
  session: BrainstormSession
  resources: readonly BrainstormResource[]
  drafts: readonly BrainstormTicketDraft[]
  jiraProjects: readonly Project[]
  onResourcesChange: (change: ChangeResources) => void
  /**
   * Takes a function from the old list to the new one, as `onResourcesChange` does, so a child
   * needn't send a whole list that may be out of date. `onSessionChange` differs: it takes a
   * complete session.
   */
  onDraftsChange: (change: (drafts: BrainstormTicketDraft[]) => BrainstormTicketDraft[]) => void
  onTicketCreated: () => void
  onSessionChange: (session: BrainstormSession) => void
}

/** The column beside a session's talk: its attached resources, ticket drafts and notes. */
export function BrainstormContextSidebar({
  session,
  resources,
  drafts,
  jiraProjects,
  onResourcesChange,
  onDraftsChange,
  onTicketCreated,
  onSessionChange,
}: BrainstormContextSidebarProps) {
  return (
    <aside className="brainstorm__side qm-scroll" aria-label="Context">
      <AttachedResources resources={resources} onResourcesChange={onResourcesChange} />
      <BrainstormDraftQueue
        sessionTitle={session.title}
        drafts={drafts}
        jiraProjects={jiraProjects}
        onDraftsChange={onDraftsChange}
        onTicketCreated={onTicketCreated}
      />
      <SessionNotes session={session} onSessionChange={onSessionChange} />
    </aside>
  )
}
