import { ArrowUp } from 'lucide-react'
import { type ReactNode, type RefObject, useLayoutEffect } from 'react'
import { IconButton } from '../../foundation/components/IconButton'

interface ComposerProps {
  fieldRef: RefObject<HTMLTextAreaElement | null>
  text: string
  placeholder: string
  /** While an answer is being written. The next question can be written as well, but not sent. */
  busy: boolean
  connected: boolean
  /** What the question is about, and who is asked. */
  tools: ReactNode
  model: ReactNode
  onChange: (text: string) => void
  onSend: (text: string) => void
}

export function Composer({
  fieldRef,
  text,
  placeholder,
  busy,
  connected,
  tools,
  model,
  onChange,
  onSend,
}: ComposerProps) {
  // What waits there is gone on with, wherever the keyboard comes from.
  useLayoutEffect(() => {
    const field = fieldRef.current!
    field.setSelectionRange(field.value.length, field.value.length)
    field.scrollTop = field.scrollHeight
  }, [fieldRef])
  const ready = !busy && connected && text.trim() !== ''
  return (
    <form
      className="qm-input agent-composer"
      onSubmit={event => {
        event.preventDefault()
        if (ready) onSend(text)
      }}
    >
      <textarea
        ref={fieldRef}
        rows={2}
        aria-label="Message"
        placeholder={connected ? placeholder : 'Connect OpenRouter to start chatting'}
        value={text}
        disabled={!connected}
        onChange={event => onChange(event.target.value)}
        onKeyDown={event => {
          if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
          event.preventDefault()
          if (ready) onSend(text)
        }}
      />
      <div className="agent-composer__bar">
        {tools}
        <span className="push" />
        {model}
        <IconButton
          type="submit"
          look="primary"
          small
          icon={ArrowUp}
          busy={busy}
          label="Send message"
          tooltip="Send"
          disabled={!ready}
        />
      </div>
    </form>
  )
}
