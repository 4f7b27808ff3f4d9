/*
 * Shows either the list of sessions or one opened session, and `openId` alone decides which. It is
 * set by a click on a row, by a new session or by a request from outside, and clearing it leads
 * back to the list. The sessions themselves belong to the parent: creating and deleting go to the
 * bridge first, and the list changes only once the parent has read it again.
 */
import './brainstorm.css'
import { Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import type { BrainstormSession } from '../../../shared/assistant/brainstorm'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { useConfirm } from '../../foundation/components/useConfirm'
import { ViewSectionHeader } from '../../foundation/components/ViewSectionHeader'
import { failureText } from '../../foundation/failureText'
import { useFocusAfterSwitch } from '../../foundation/layers/useFocusAfterSwitch'
import { BrainstormSessionDialog } from './BrainstormSessionDialog'
import { BrainstormSessionView, type SessionSources } from './BrainstormSessionView'
import { forgetWritten } from './forgetWritten'
import { SessionRow } from './SessionRow'

export interface BrainstormViewProps extends SessionSources {
  /** The session that was used last comes first. */
  sessions: readonly BrainstormSession[]
  /**
   * An object and not a bare id, so that asking twice for the same session gives a new value and
   * the effect runs again.
   */
  openRequest?: { sessionId: string }
  /** Called when the view has opened the requested session, so that it isn't opened again later. */
  onTakeOpenRequest: () => void
  /**
   * May reject. What that means depends on the caller: `refresh` ignores it and `remove` shows it.
   */
  onRefreshSessions: () => Promise<void>
  /**
   * Tells whether some session is open, not which: going straight from one to another tells
   * nothing new.
   */
  onSessionActiveChange: (active: boolean) => void
}

export function BrainstormView({
  sessions,
  openRequest,
  onTakeOpenRequest,
  onRefreshSessions,
  onSessionActiveChange,
  ...sources
}: BrainstormViewProps) {
  const [openId, setOpenId] = useState<string>()
  const [creating, setCreating] = useState(false)
  const [message, setMessage] = useState<string>()
  const { confirm, confirmation } = useConfirm()
  const list = useRef<HTMLElement>(null)
  // Each session has its own key here, and the ref is empty while one is shown, since the list's
  // section isn't drawn then.
  useFocusAfterSwitch(list, openId ?? 'list')

  // An effect event, so that a new callback from the parent doesn't run the effect again for a
  // request already seen.
  const takeOpenRequest = useEffectEvent(onTakeOpenRequest)
  // A layout effect runs before the browser paints, so the list doesn't flash up before the
  // requested session.
  useLayoutEffect(() => {
    if (!openRequest) return
    setOpenId(openRequest.sessionId)
    takeOpenRequest()
  }, [openRequest])

  // The end is told by the cleanup, so that it is also told when another view is opened.
  const active = openId !== undefined
  const tellActive = useEffectEvent(onSessionActiveChange)
  useEffect(() => {
    if (!active) return
    tellActive(true)
    return () => tellActive(false)
  }, [active])

  /** Doesn't fail: what was saved before it would be saved a second time if the dialog showed a failure. */
  const refresh = () => onRefreshSessions().catch(() => {})

  // A failed creation leaves the dialog open and goes to it as a rejection, since the lines below
  // aren't reached.
  async function create(title: string) {
    const { id } = await window.quartzMill.createBrainstormSession({ title, status: 'active' })
    await refresh()
    setCreating(false)
    setOpenId(id)
  }

  async function remove({ id, title }: BrainstormSession) {
    const lost = 'Its messages, notes and drafts go with it. Tickets that were created stay in Jira.'
    if (!(await confirm(`Delete “${title}”?`, lost, 'Delete'))) return
    setMessage(undefined)
    try {
      await window.quartzMill.deleteBrainstormSession(id)
      // Only after the deletion has succeeded: if it fails, the session stays, and so does what
      // was typed in it.
      forgetWritten(id)
      await onRefreshSessions()
    } catch (error) {
      setMessage(failureText(error, 'Unable to delete session.'))
    }
  }

  const close = () => setOpenId(undefined)
  // Stands below all the hooks, which must run in the same order on each render. The key gives
  // each session a fresh component, so no state passes from one to another.
  if (openId)
    return (
      <BrainstormSessionView
        key={openId}
        {...sources}
        sessionId={openId}
        onBack={close}
        onDeleted={() => {
          // The list is shown at once and read again behind it, without waiting.
          close()
          void refresh()
        }}
        onSessionChange={refresh}
      />
    )

  // Drawn in one place at a time: in the header when there are sessions, otherwise in the empty
  // state.
  const newSession = (
    <Button icon={Plus} onClick={() => setCreating(true)}>
      New session
    </Button>
  )
  return (
    <section ref={list} className="brainstorms">
      <ViewSectionHeader label="Brainstorm" title="Sessions" actions={sessions.length > 0 && newSession} />
      {message && <Banner tone="bad">{message}</Banner>}
      {sessions.length === 0 ? (
        <EmptyState title="No brainstorm sessions yet" actions={newSession}>
          Start one to work with the assistant on spec'ing out a Jira ticket.
        </EmptyState>
      ) : (
        <ul className="brainstorms__list qm-scroll">
          {sessions.map(session => (
            <SessionRow
              key={session.id}
              session={session}
              onOpen={() => setOpenId(session.id)}
              onDelete={() => void remove(session)}
            />
          ))}
        </ul>
      )}
      {creating && <BrainstormSessionDialog onCancel={() => setCreating(false)} onSave={create} />}
      {confirmation}
    </section>
  )
}
