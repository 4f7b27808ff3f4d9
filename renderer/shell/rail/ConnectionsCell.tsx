/*
 * Shows the state of the workspace's services as a single dot and label, with one row per service
 * in a popover. The connections become slots, those not on offer are dropped, and the rest are
 * blended into the summary. In the collapsed rail there is only the dot, and the single states
 * move into its tooltip. Choosing a row hides the details and opens the settings of that slot's
 * provider.
 */
import { useId, useRef } from 'react'
import { isSynced } from '../../../shared/connections/providers'
import { describeFreshness } from '../../model/describeFreshness'
import { isOffered } from '../../model/isOffered'
import type { ShownConnection } from '../../model/ShownConnection'
import {
  blendStatus,
  buildSlots,
  type Slot,
  slotName,
  slotStatus,
  slotStatusLabel,
  toneForStatus,
} from './slots'
import { useDetails } from './useDetails'

interface ConnectionsCellProps {
  collapsed: boolean
  connections: readonly ShownConnection[]
  signedInToCloud: boolean
  onOpenSettings: (providerId: string) => void
}

/** How the workspace's services are, all in one, and each when one looks closer. */
export function ConnectionsCell({
  collapsed,
  connections,
  signedInToCloud,
  onOpenSettings,
}: ConnectionsCellProps) {
  const { shown, hide, watch } = useDetails()
  const cell = useRef<HTMLButtonElement>(null)
  const detailsId = useId()
  // Filtered before the blending, so a service that is not on offer cannot colour the summary dot.
  const slots = buildSlots(connections).filter(({ settingsProvider }) =>
    isOffered(settingsProvider, signedInToCloud),
  )
  const { tone, label } = blendStatus(slots.map(slotStatus))
  const name = `Connections: ${label}`

  // This return has to stay below the hooks, which React needs in the same order at each render,
  // collapsed or not.
  if (collapsed) {
    const lines = slots.map(slot => `${slotName(slot)}: ${slotStatusLabel(slotStatus(slot))}`)
    return (
      <span
        role="img"
        aria-label={name}
        data-tooltip={lines.join('\n')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must reach its tooltip
        tabIndex={0}
        className="rail-status__cell"
      >
        <span className="qm-dot" data-tone={tone} />
      </span>
    )
  }

  const openSettings = (providerId: string) => {
    // The slot goes with the details; the focus comes back to the cell when the settings close.
    cell.current?.focus()
    hide()
    onOpenSettings(providerId)
  }
  // The handlers sit on the element around both the button and the details, so moving from one to
  // the other stays within it.
  return (
    <div className="rail-status__part" {...watch}>
      <button
        ref={cell}
        type="button"
        aria-label={name}
        aria-expanded={shown}
        aria-controls={detailsId}
        className="rail-status__cell"
      >
        <span className="qm-dot" data-tone={tone} />
        <span className="cut">{label}</span>
      </button>
      {shown && (
        <div id={detailsId} className="rail-status__details">
          <div className="qm-popover">
            <p className="qm-menu-title">Connections</p>
            {slots.map(slot => (
              <SlotRow key={slot.key} slot={slot} onOpenSettings={openSettings} />
            ))}
          </div>
        </div>
      )}
    </div>
  )
}

/**
 * The colour comes from the status alone. Old data change only the words, so a connected service
 * with stale data keeps the tone of its status.
 */
function SlotRow({ slot, onOpenSettings }: { slot: Slot; onOpenSettings: (providerId: string) => void }) {
  const status = slotStatus(slot)
  const tone = toneForStatus(status)
  return (
    <button type="button" className="qm-menu-row" onClick={() => onOpenSettings(slot.settingsProvider)}>
      <span className="qm-dot" data-tone={tone} />
      <span className="cut">{slotName(slot)}</span>
      <span className="rail-status__state push" data-tone={tone}>
        {staleness(slot) ?? slotStatusLabel(status)}
      </span>
    </button>
  )
}

/** A connected service whose data are old says how old, in place of "Connected". */
function staleness({ connection }: Slot): string | undefined {
  // A slot may have no connection, which counts as not connected. In that case, when syncing
  // fails, or when the provider is not one that syncs, the row shows the plain status label.
  if (connection?.status !== 'connected' || connection.syncFails || !isSynced(connection.providerId))
    return undefined
  // The age is measured at render time, so it moves on only when the row is drawn again.
  const { stale, label } = describeFreshness(connection.lastSyncedAt, Date.now())
  return stale ? label : undefined
}
