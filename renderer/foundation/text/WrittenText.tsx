import { useContext, useMemo } from 'react'
import { AgentCitationsContext } from './AgentCitationsContext'
import { AgentMarkdown } from './AgentMarkdown'

/** A text that people wrote, such as a ticket's: "user_id" is a name of theirs there, and no tool's. */
export function WrittenText({ content }: { content: string }) {
  const citations = useContext(AgentCitationsContext)
  const asWritten = useMemo(() => ({ ...citations, asWritten: true }), [citations])
  return (
    <AgentCitationsContext value={asWritten}>
      <AgentMarkdown content={content} />
    </AgentCitationsContext>
  )
}
