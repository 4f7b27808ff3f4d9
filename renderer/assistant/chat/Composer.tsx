import { ArrowUp } from 'lucide-react'
import type { ReactNode, RefObject } from 'react'
import { IconButton } from '../../foundation/components/IconButton'

interface ComposerProps {
  fieldRef: RefObject<HTMLTextAreaElement | null>
  text: string
  placeholder: string
  /** While an answer is being written. */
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
  const ready = !busy && connected && text.trim() !== ''
  return (
    <form
      className="qm-input agent-composer"
      onSubmit={event => {
        event.preventDefault()
        if (ready) onSend(text)
      }}
    >
      {/* Read-only it keeps the focus for the next question. */}
      <textarea
        ref={fieldRef}
        rows={2}
        aria-label="Message"
        placeholder={connected ? placeholder : 'Connect OpenRouter to start chatting'}
        value={text}
        disabled={!connected}
        readOnly={busy}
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
