/*
 * Draws a block that names the workspaces missing from this computer and offers one button to sync
 * them, or nothing when none is missing. A single one is named in the title; several are counted
 * there and listed in the note.
 */
import { RefreshCw } from 'lucide-react'
import { Button } from '../foundation/components/Button'
import { Heading } from '../foundation/components/Heading'

interface MissingWorkspacesProps {
  missing: readonly { name: string }[]
  syncing: boolean
  onSync: () => void
}

const SHOWN_NAMES = 3

/** Offers to fetch the account's workspaces that this computer lacks. On a fresh one these are all of them. */
export function MissingWorkspaces({ missing, syncing, onSync }: MissingWorkspacesProps) {
  if (!missing.length) return null
  const names = missing.slice(0, SHOWN_NAMES).map(({ name }) => `“${name}”`)
  const others = missing.length - names.length
  // Five missing ones give three names and `others` = 2, so the list reads “A”, “B”, “C”, and 2
  // more. With three or fewer, `others` is 0 and the names stand alone.
  const list = new Intl.ListFormat('en').format(others ? [...names, `${others} more`] : names)
  const isOne = missing.length === 1
  return (
    <section className="settings-block">
      <div className="settings-block__head">
        <Heading
          level={4}
          title={
            isOne
              ? `${list} isn't on this desktop yet`
              : `${missing.length} workspaces aren't on this desktop yet`
          }
          note={`${isOne ? 'It comes down with its' : `${list} come down with their`} teams.`}
        />
        <Button look="primary" icon={RefreshCw} busy={syncing} onClick={onSync}>
          Sync setup now
        </Button>
      </div>
    </section>
  )
}
