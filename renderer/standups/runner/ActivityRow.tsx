/*
 * Renders one list item with a mark, a title and a note. The same content goes into a button when
 * there is a handler for opening it, and into a plain div otherwise.
 */
import type { ReactNode } from 'react'

interface ActivityRowProps {
  /** A ticket's key or a commit's SHA. */
  mark: string
  title: string
  note: ReactNode
  selected?: boolean
  /** Absent if there is nothing to open. */
  onOpen?: () => void
}

/**
 * `selected` shows only on a row with `onOpen`. False becomes undefined there, which leaves
 * `aria-current` out.
 */
export function ActivityRow({ mark, title, note, selected, onOpen }: ActivityRowProps) {
  const content = (
    <>
      <span className="key">{mark}</span>
      <strong className="activity-row__title">{title}</strong>
      <span className="activity-row__note">{note}</span>
    </>
  )
  return (
    <li>
      {onOpen ? (
        <button
          type="button"
          className="activity-row qm-row"
          aria-current={selected || undefined}
          onClick={onOpen}
        >
          {content}
        </button>
      ) : (
        <div className="activity-row">{content}</div>
      )}
    </li>
  )
}
