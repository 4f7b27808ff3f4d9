import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { AgentMessage } from '../../../shared/assistant/assistant'
import type {
  BrainstormResource,
  BrainstormSession,
  BrainstormSessionDetail,
  BrainstormTicketDraft,
} from '../../../shared/assistant/brainstorm'
import { failureText } from '../../foundation/failureText'
import { type Talk, useTalk } from '../chat/Talk'

/** The id of a brainstorm's thread: its talk has only this one. */
export const THREAD = ''

/** Tools by which the assistant changes a session's notes and drafts while it answers. */
const WRITING_TOOLS = ['update_context_notes', 'propose_ticket_draft']

/**
 * Takes the resources as they are when the change is made: others may have been added or removed since it was
 * requested.
 */
export type ChangeResources = (resources: BrainstormResource[]) => BrainstormResource[]

/** A session with its resources and drafts. The component that calls this has the session's id as its key. */
export function useBrainstormSession(
  sessionId: string,
  talk: Talk,
  onSessionChange: (session: BrainstormSession) => void,
) {
  const [detail, setDetail] = useState<BrainstormSessionDetail>()
  const [drafts, setDrafts] = useState<BrainstormTicketDraft[]>([])
  const [message, setMessage] = useState<string>()

  useEffect(() => {
    let current = true
    const { quartzMill } = window
    Promise.all([
      quartzMill.getBrainstormSession(sessionId),
      quartzMill.listBrainstormDrafts(sessionId),
      talk.read(THREAD, () => quartzMill.listBrainstormMessages(sessionId)),
    ]).then(
      ([found, foundDrafts]) => {
        if (!current) return
        setDetail(found)
        setDrafts(foundDrafts)
      },
      error => {
        if (current) setMessage(failureText(error, 'Unable to load this brainstorm session.'))
      },
    )
    return () => {
      current = false
    }
  }, [sessionId, talk])

  const reload = useEffectEvent(async () => {
    const { quartzMill } = window
    try {
      const [found, foundDrafts] = await Promise.all([
        quartzMill.getBrainstormSession(sessionId),
        quartzMill.listBrainstormDrafts(sessionId),
      ])
      setDetail(found)
      setDrafts(foundDrafts)
      onSessionChange(found.session)
    } catch (error) {
      setMessage(failureText(error, 'Unable to load this brainstorm session.'))
    }
  })
  const answering = useTalk(talk, state => state.turn !== undefined)
  const wasAnswering = useRef(false)
  useEffect(() => {
    const last = talk.state.threads[THREAD]?.messages?.at(-1)
    if (wasAnswering.current && !answering && mayHaveWritten(last)) void reload()
    wasAnswering.current = answering
  }, [answering, talk])

  return {
    detail,
    drafts,
    message,
    setDrafts,
    setMessage,
    changeResources: (change: ChangeResources) =>
      setDetail(now => now && { ...now, resources: change(now.resources) }),
    takeSession(session: BrainstormSession) {
      setDetail(now => now && { ...now, session })
      onSessionChange(session)
    },
  }
}

/** Whether notes or drafts may be newer than the page's. A stopped answer doesn't tell which tools it had used. */
function mayHaveWritten(last: AgentMessage | undefined): boolean {
  return last?.role !== 'assistant' || WRITING_TOOLS.some(tool => last.toolCallsUsed?.includes(tool))
}
