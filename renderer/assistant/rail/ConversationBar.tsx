/*
 * Switches between the main thread and the named conversations, and takes the name for a new one
 * in the same place. The bar itself only knows whether a name is being typed; the list and the
 * open thread come from its parent. The plus button swaps the whole row for `ConversationName`,
 * which calls `onEnd` to bring the row back once a name is saved or given up.
 */
import { Plus, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import type { AgentConversation } from '../../../shared/assistant/assistant'
import { IconButton } from '../../foundation/components/IconButton'
import { Select } from '../../foundation/controls/select/Select'
import { hasLeft } from '../../foundation/layers/hasLeft'
import { useFocusAfterSwitch } from '../../foundation/layers/useFocusAfterSwitch'
import { MAIN_THREAD } from './askAssistant'

interface ConversationBarProps {
  conversations: readonly AgentConversation[]
  threadId: string
  scopeLabel: string
  deleteDisabled: boolean
  onOpen: (threadId: string) => void
  /**
   * Resolves to false if the conversation was not created, which keeps the name field open.
   */
  onCreate: (title: string) => Promise<boolean>
  onDelete: () => void
}

export function ConversationBar({
  conversations,
  threadId,
  scopeLabel,
  deleteDisabled,
  onOpen,
  onCreate,
  onDelete,
}: ConversationBarProps) {
  const [naming, setNaming] = useState(false)
  const bar = useRef<HTMLDivElement>(null)
  // The string changes when the row and the name field trade places, and when another thread
  // opens. Both can remove the control that had the focus, such as the delete button, which the
  // main thread lacks.
  useFocusAfterSwitch(bar, `${naming} ${threadId}`)

  return (
    <div ref={bar} className="agent-panel__bar">
      {naming ? (
        <ConversationName onCreate={onCreate} onEnd={() => setNaming(false)} />
      ) : (
        <>
          <Select
            ariaLabel="Conversation"
            variant="inline"
            value={threadId}
            options={[
              { value: MAIN_THREAD, label: 'Main thread' },
              ...conversations.map(({ id, title }) => ({ value: id, label: title })),
            ]}
            onChange={onOpen}
          />
          <IconButton small icon={Plus} label="New named conversation" onClick={() => setNaming(true)} />
          {threadId !== MAIN_THREAD && (
            <IconButton
              small
              icon={Trash2}
              label="Delete this conversation and its messages"
              disabled={deleteDisabled}
              onClick={onDelete}
            />
          )}
          <span className="qm-chip push">
            <span className="cut">{scopeLabel}</span>
          </span>
        </>
      )}
    </div>
  )
}

interface ConversationNameProps {
  onCreate: (title: string) => Promise<boolean>
  onEnd: () => void
}

function ConversationName({ onCreate, onEnd }: ConversationNameProps) {
  const [title, setTitle] = useState('')
  // Enter and Escape remove the field. Its blur event then comes as if somebody had left it, and must save nothing.
  const settled = useRef(false)

  async function settle(create: boolean) {
    if (settled.current) return
    // Set before the wait, so that a second Enter or a blur while the back end works can't create
    // the conversation twice.
    settled.current = true
    const name = title.trim()
    // Escape and a blank name close the field without asking the back end. If “Release” is
    // refused, the field stays with its text, and `settled` is reset so that another try counts.
    if (!create || !name || (await onCreate(name))) onEnd()
    else settled.current = false
  }

  return (
    <label className="qm-input">
      <input
        // biome-ignore lint/a11y/noAutofocus: it stands in place of the button that was pressed
        autoFocus
        aria-label="Conversation name"
        placeholder="Conversation name…"
        maxLength={120}
        value={title}
        onChange={event => setTitle(event.target.value)}
        onBlur={event => {
          // Leaving the field saves the name, just as Enter does.
          if (hasLeft(event)) void settle(true)
        }}
        onKeyDown={event => {
          // While an input method is composing, Enter and Escape belong to it: they accept or drop
          // characters and must not end the naming.
          if (event.nativeEvent.isComposing || !['Enter', 'Escape'].includes(event.key)) return
          event.preventDefault()
          void settle(event.key === 'Enter')
        }}
      />
    </label>
  )
}
