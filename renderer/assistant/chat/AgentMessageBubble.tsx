/*
 * Shows one message of a conversation. What the user wrote goes through `renderMessageText`, and
 * other roles are drawn as Markdown. Only the assistant's messages get a footer, with the tools
 * used, if any, and the copy button.
 */
import { memo } from 'react'
import type { AgentMessage } from '../../../shared/assistant/assistant'
import { CopyButton } from '../../foundation/components/CopyButton'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import { renderMessageText } from '../../foundation/text/renderRichText'
import { formatToolCallsUsed } from './formatToolCallsUsed'

/**
 * Because of `memo`, a changed message has to arrive as a new object to be drawn again.
 */
export const AgentMessageBubble = memo(function AgentMessageBubble({ message }: { message: AgentMessage }) {
  const { role, content, toolCallsUsed } = message
  // Copies the content as it was written, not as it is rendered.
  const copy = (
    <CopyButton text={content} label="Copy message" tooltip="Copy" className="agent-message__copy" />
  )
  if (role === 'user')
    return (
      <article className="agent-message agent-message--user" aria-label="You">
        {copy}
        <p>{renderMessageText(content, message.id)}</p>
      </article>
    )
  return (
    <article className="agent-message" aria-label="Assistant">
      <AgentMarkdown content={content} />
      {role === 'assistant' && (
        <footer className="agent-message__foot">
          {toolCallsUsed?.length ? (
            <p data-tooltip="Data sources the assistant used for this answer">
              Used: {formatToolCallsUsed(toolCallsUsed)}
            </p>
          ) : null}
          {copy}
        </footer>
      )}
    </article>
  )
})
