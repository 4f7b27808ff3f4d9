import { ArrowUp } from 'lucide-react'
import { type ReactNode, type RefObject, useLayoutEffect } from 'react'
import { IconButton } from '../../foundation/components/IconButton'

interface ComposerProps {
  fieldRef: RefObject<HTMLTextAreaElement | null>
  text: string
  placeholder: string
  /** An answer is being written. The next question can be typed meanwhile, but not sent. */
  busy: boolean
  connected: boolean
  /** The controls that choose what the question is about. */
  tools: ReactNode
  /** The control that chooses the model. */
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
  // A text that already stands in the field is continued at its end, however the field gets the focus.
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
