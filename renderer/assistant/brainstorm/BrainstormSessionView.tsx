/*
 * Shows one brainstorm session with its chat, its context column and the actions on the session as
 * a whole. `useBrainstormSession` supplies the loaded detail together with the functions that
 * change it, and this view passes them to the parts below. Archiving and deleting share one
 * wrapper for the busy state and failures, whereas renaming and attaching report failures in their
 * own dialogs. Until the detail has loaded, a spinner or the load failure takes the place of the
 * body.
 */
import { Archive, ArchiveRestore, ArrowLeft, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { BrainstormResource, BrainstormSession } from '../../../shared/assistant/brainstorm'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { Spinner } from '../../foundation/components/Spinner'
import { useConfirm } from '../../foundation/components/useConfirm'
import { failureText } from '../../foundation/failureText'
import { talkOf } from '../chat/Talk'
import { BrainstormChat } from './BrainstormChat'
import { BrainstormContextSidebar } from './BrainstormContextSidebar'
import { BrainstormResourcePicker } from './BrainstormResourcePicker'
import { BrainstormSessionDialog } from './BrainstormSessionDialog'
import { forgetWritten } from './forgetWritten'
import { useBrainstormSession } from './useBrainstormSession'

/** What a session can refer to, and the model that answers in it. */
export interface SessionSources {
  /**
   * Decides whether the chat shows its connect note or its model picker, and whether starter
   * prompts can be clicked.
   */
  openRouterConnected: boolean
  /** The workspace's model, which answers until another one is chosen in the session. */
  defaultModelId?: string
  gitlabProjects: readonly GitLabProject[]
  jiraProjects: readonly Project[]
  tickets: readonly Ticket[]
  onTicketCreated: () => void
  onConnectOpenRouter: () => void
}

interface BrainstormSessionViewProps extends SessionSources {
  sessionId: string
  onBack: () => void
  onDeleted: () => void
  onSessionChange: (session: BrainstormSession) => void
}

export function BrainstormSessionView({
  sessionId,
  onBack,
  onDeleted,
  onSessionChange,
  ...sources
}: BrainstormSessionViewProps) {
  // Looked up by session id and given to both the hook and the chat, so the two work on the same
  // conversation.
  const talk = talkOf(sessionId)
  // `changes` gathers the rest of the hook's result, which includes the functions that store a
  // session, resources, drafts or a message.
  const { detail, drafts, message, ...changes } = useBrainstormSession(sessionId, talk, onSessionChange)
  const [working, setWorking] = useState<'archiving' | 'deleting'>()
  const [dialog, setDialog] = useState<'renaming' | 'picking'>()
  const { confirm, confirmation } = useConfirm()
  const session = detail?.session
  const archived = session?.status === 'archived'

  // Wraps an action so that the header shows it as busy and a failure becomes the page's message.
  // The old message is cleared first, so it can't be mistaken for the result of this attempt. An
  // error from `run` is caught here, so callers needn't handle it.
  async function whileWorking(kind: typeof working, run: () => Promise<void>, fallback: string) {
    setWorking(kind)
    changes.setMessage(undefined)
    try {
      await run()
    } catch (error) {
      changes.setMessage(failureText(error, fallback))
    } finally {
      // Archive and Delete are both disabled while `working` is set, so it has to be cleared after
      // a failure as well.
      setWorking(undefined)
    }
  }

  // Stores the session that the back end returns rather than the patch. It lets a rejection
  // through on purpose of its callers: `whileWorking` turns it into the page's message and the
  // rename dialog into its own.
  const update = async (patch: Partial<Pick<BrainstormSession, 'title' | 'status'>>) =>
    changes.takeSession(await window.quartzMill.updateBrainstormSession({ id: sessionId, patch }))

  const toggleArchived = () =>
    whileWorking(
      'archiving',
      () => update({ status: archived ? 'active' : 'archived' }),
      'Unable to update session.',
    )

  async function remove() {
    const lost = 'Its messages, notes and drafts go with it. Tickets that were created stay in Jira.'
    // Asked before `whileWorking` starts, so declining changes nothing and leaves the current
    // message alone.
    if (!(await confirm(`Delete “${session?.title}”?`, lost, 'Delete'))) return
    await whileWorking(
      'deleting',
      async () => {
        // The order matters: if the deletion is rejected, neither of the next two calls runs, so
        // the view stays open and `forgetWritten` isn't applied to a session that still exists.
        await window.quartzMill.deleteBrainstormSession(sessionId)
        forgetWritten(sessionId)
        onDeleted()
      },
      'Unable to delete session.',
    )
  }

  // Keeps ids unique in the list. With `a` and `b` attached, adding `b` again replaces it in its
  // place, while adding `c` puts it at the end.
  const addResource = (added: BrainstormResource) =>
    changes.changeResources(resources =>
      resources.some(({ id }) => id === added.id)
        ? resources.map(each => (each.id === added.id ? added : each))
        : [...resources, added],
    )

  // The detail decides first: once it is there, a message is just a banner above the working body.
  // Without it, a message means that loading failed, and no message means that it is still under
  // way.
  return (
    <section className="brainstorm">
      <header className="bar brainstorm__head">
        <IconButton icon={ArrowLeft} label="Back to sessions" onClick={onBack} />
        <Heading line label="Brainstorm session" title={session?.title ?? 'Loading…'} />
        {archived && <span className="qm-pill">archived</span>}
        <div className="brainstorm__actions push">
          <IconButton
            icon={Pencil}
            label="Rename"
            disabled={!session}
            onClick={() => setDialog('renaming')}
          />
          <IconButton
            icon={archived ? ArchiveRestore : Archive}
            label={archived ? 'Unarchive' : 'Archive'}
            busy={working === 'archiving'}
            disabled={!session || working !== undefined}
            onClick={toggleArchived}
          />
          <IconButton
            icon={Trash2}
            label="Delete"
            busy={working === 'deleting'}
            disabled={!session || working !== undefined}
            onClick={remove}
          />
        </div>
      </header>
      {detail && message && <Banner tone="bad">{message}</Banner>}
      {detail ? (
        <div className="brainstorm__body">
          <BrainstormChat
            {...sources}
            sessionId={sessionId}
            talk={talk}
            onAddContext={() => setDialog('picking')}
          />
          <BrainstormContextSidebar
            session={detail.session}
            resources={detail.resources}
            drafts={drafts}
            jiraProjects={sources.jiraProjects}
            onResourcesChange={changes.changeResources}
            onDraftsChange={changes.setDrafts}
            onTicketCreated={sources.onTicketCreated}
            onSessionChange={changes.takeSession}
          />
        </div>
      ) : message ? (
        <EmptyState title="Couldn't load this session">{message}</EmptyState>
      ) : (
        <p className="start-screen" role="status">
          <Spinner />
          Loading session…
        </p>
      )}
      {dialog === 'renaming' && session && (
        <BrainstormSessionDialog
          session={session}
          onCancel={() => setDialog(undefined)}
          onSave={async title => {
            // If this rejects, the next line is skipped: the rename dialog stays open and shows
            // the failure itself.
            await update({ title })
            setDialog(undefined)
          }}
        />
      )}
      {dialog === 'picking' && (
        <BrainstormResourcePicker
          sessionId={sessionId}
          resources={detail?.resources ?? []}
          gitlabProjects={sources.gitlabProjects}
          jiraProjects={sources.jiraProjects}
          tickets={sources.tickets}
          onAdded={addResource}
          onClose={() => setDialog(undefined)}
        />
      )}
      {confirmation}
    </section>
  )
}
