/*
 * Lays out the button variants in four rows: the looks at normal size, the busy and disabled
 * states, the small size, and the buttons that show only an icon. It holds no state and passes no
 * click handlers, so pressing a button changes nothing here.
 */
import { Check, ChevronDown, Plus, RefreshCw, Settings, Sparkles, Square, X } from 'lucide-react'
import { Button } from '../../foundation/components/Button'
import { IconButton } from '../../foundation/components/IconButton'

export const title = 'Buttons'
/**
 * Sections are sorted by this number in ascending order, which puts the buttons before the choices
 * at 4 and the artwork at 8.
 */
export const order = 1

/**
 * The expanded and pressed states are set by fixed aria attributes, so they can be seen without
 * opening or toggling anything. Icon buttons carry a label, since they have no text of their own.
 */
export function Section() {
  return (
    <>
      <div className="gallery__line">
        <Button look="primary" icon={Plus}>
          New task
        </Button>
        <Button icon={RefreshCw}>Refresh stats</Button>
        <Button look="danger" icon={Square}>
          Stop
        </Button>
        <Button look="ghost">Discard</Button>
        <Button aria-haspopup="true" aria-expanded="true">
          Status 2 <ChevronDown />
        </Button>
      </div>
      <div className="gallery__line">
        <Button look="primary" busy>
          Saving to Jira
        </Button>
        <Button busy>Refreshing</Button>
        <Button look="primary" disabled>
          Create
        </Button>
        <Button disabled>Refresh stats</Button>
        <Button look="ghost" disabled>
          Discard
        </Button>
      </div>
      <div className="gallery__line">
        <Button small look="primary" icon={Check}>
          Apply
        </Button>
        <Button small icon={X}>
          Dismiss
        </Button>
        <Button small look="danger">
          Delete
        </Button>
        <Button small look="ghost">
          View 2 more
        </Button>
      </div>
      <div className="gallery__line">
        <IconButton look="primary" icon={Plus} label="New Task" />
        <IconButton icon={Sparkles} label="Open AI agent" aria-pressed />
        <IconButton icon={Settings} label="Settings" />
        <IconButton icon={Settings} label="Settings" disabled />
        <IconButton small icon={Settings} label="Manage Northgate Payments" />
      </div>
    </>
  )
}
