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

/** A brainstorm's talk has one thread. */
export const THREAD = ''

/** Tools that write beside the thread. */
const WRITING_TOOLS = ['update_context_notes', 'propose_ticket_draft']

/** Of those there are when it is made: others may have come or gone since it was asked for. */
export type ChangeResources = (resources: BrainstormResource[]) => BrainstormResource[]

/** A session with what it has gathered. Its component is made anew for another session. */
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

/** An answer that was stopped doesn't tell what it had done until then. */
function mayHaveWritten(last: AgentMessage | undefined): boolean {
  return last?.role !== 'assistant' || WRITING_TOOLS.some(tool => last.toolCallsUsed?.includes(tool))
}
