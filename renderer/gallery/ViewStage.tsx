import { type ReactNode, useMemo, useState } from 'react'
import type { Ticket } from '../../shared/jira/jiraTickets'
import { Button } from '../foundation/components/Button'
import { sampleTickets } from './sampleWork'

const MANY = 5000

interface ViewStageProps {
  children: (tickets: Ticket[]) => ReactNode
}

/** A view as large as in a small window, with a few tickets, none, or as many as it must cope with. */
export function ViewStage({ children }: ViewStageProps) {
  const [count, setCount] = useState<number>()
  const tickets = useMemo(() => sampleTickets(count), [count])
  return (
    <>
      <div className="gallery__line">
        {[undefined, 0, MANY].map(choice => (
          <Button
            key={choice ?? 'few'}
            small
            aria-pressed={count === choice}
            onClick={() => setCount(choice)}
          >
            {choice === undefined ? 'A sprint' : `${choice.toLocaleString()} tickets`}
          </Button>
        ))}
      </div>
      <div className="gallery__view">{children(tickets)}</div>
    </>
  )
}
