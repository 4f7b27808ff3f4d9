/*
 * Draws one session of the list, with a button that opens it and another that deletes it. Both
 * only report the click, and the parent decides what follows.
 */
import { Lightbulb, Trash2 } from 'lucide-react'
import { useRef } from 'react'
import type { BrainstormSession } from '../../../shared/assistant/brainstorm'
import { IconButton } from '../../foundation/components/IconButton'
import { useFocusAfterRemoval } from '../../foundation/layers/useFocusAfterRemoval'
import { formatDate } from '../../model/formatDate'

interface SessionRowProps {
  session: BrainstormSession
  onOpen: () => void
  /**
   * Deletes nothing by itself: the row goes when the parent's list comes without it.
   */
  onDelete: () => void
}

export function SessionRow({ session, onOpen, onDelete }: SessionRowProps) {
  const { title, status, updatedAt } = session
  const row = useRef<HTMLLIElement>(null)
  // Keeps the keyboard in the list when this row, with the focused button in it, is removed.
  useFocusAfterRemoval(row)
  return (
    <li ref={row} className="brainstorm-row">
      <button type="button" className="qm-row" onClick={onOpen}>
        <Lightbulb className="muted" />
        <span className="cut">{title}</span>
        <span className="qm-pill push">{status}</span>
        <span className="brainstorm-row__date muted small">Updated {formatDate(updatedAt)}</span>
      </button>
      <IconButton small icon={Trash2} label="Delete session" onClick={onDelete} />
    </li>
  )
}
