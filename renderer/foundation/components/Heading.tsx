import type { ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames'

interface HeadingProps {
  /** What kind of thing follows, in a word or two. */
  label?: ReactNode
  title: ReactNode
  note?: ReactNode
  level?: 1 | 2 | 3 | 4
  /** On one line it opens a part of a view; stacked it opens a view or a dialog. */
  line?: boolean
  id?: string
}

export function Heading({ label, title, note, level = 2, line, id }: HeadingProps) {
  const Title = `h${level}` as const
  return (
    <div className={joinClassNames('qm-heading', line && 'qm-heading--line')}>
      {label && <p className="qm-heading__label">{label}</p>}
      <Title id={id} className={joinClassNames('qm-heading__title', line && 'cut')}>
        {title}
      </Title>
      {note && <p className="qm-heading__note">{note}</p>}
    </div>
  )
}
