import { useEffect, useRef, useState } from 'react'
import type { BrainstormTicketDraft } from '../../../../shared/assistant/brainstorm'

/** The titles of the drafts that were added last since the queue is shown, as one text to be read out. */
export function useNewTitles(drafts: readonly BrainstormTicketDraft[]): string | undefined {
  const [titles, setTitles] = useState<string>()
  const known = useRef(drafts)
  useEffect(() => {
    const added = drafts.filter(draft => known.current.every(({ id }) => id !== draft.id))
    known.current = drafts
    if (added.length > 0) setTitles(new Intl.ListFormat('en').format(added.map(({ title }) => title)))
  }, [drafts])
  return titles
}
