/*
 * Turns the workspace's connections into a fixed row of five slots and sums up their state.
 * `buildSlots` picks a connection for each slot, `slotStatus` reduces a slot to one status, and
 * `blendStatus` folds the statuses into a single tone and label. The functions are pure, so
 * callers can run them on each render.
 */
import { findProvider } from '../../../shared/connections/providers'
import type { ShownConnection } from '../../model/ShownConnection'

/** A service of the workspace, as the foot of the rail shows it. */
export interface Slot {
  /**
   * 'llm' is the one key that is no provider id: its slot stands for whichever gateway is picked.
   */
  key: 'jira' | 'confluence' | 'gitlab' | 'llm' | 'elevenlabs'
  shortLabel: string
  roleLabel?: string
  connection?: ShownConnection
  /** The provider whose settings it opens. */
  settingsProvider: string
  /**
   * Decides whether a slot without a working connection counts as "missing" or merely "off".
   */
  required: boolean
}

export type SlotStatus = 'connected' | 'failing' | 'error' | 'connecting' | 'missing' | 'off'
export type Tone = 'ok' | 'warn' | 'bad' | 'off'

/** The services that answer the assistant. The rail shows the first of them that is connected. */
const LLM_PROVIDERS = ['openrouter', 'anthropic']

export function buildSlots(connections: readonly ShownConnection[]): Slot[] {
  // Of several connections to one provider the last is shown.
  const byProvider = new Map(connections.map(connection => [connection.providerId, connection]))
  // Follows the order of `LLM_PROVIDERS` and drops providers without a connection.
  const gateways = LLM_PROVIDERS.flatMap(id => byProvider.get(id) ?? [])
  // With openrouter disconnected and anthropic connected, anthropic is picked. If neither is
  // connected, the first one present is, and with none the result is undefined.
  const gateway = gateways.find(({ status }) => status === 'connected') ?? gateways[0]
  const slot = (key: Exclude<Slot['key'], 'llm'>, shortLabel: string): Slot => ({
    key,
    shortLabel,
    connection: byProvider.get(key),
    settingsProvider: key,
    required: findProvider(key)?.isRequired === true,
  })
  // The order is the order of display, and tests reach the LLM slot by its index. An empty input
  // still gives five slots.
  return [
    slot('jira', 'Jira'),
    slot('confluence', 'Docs'),
    slot('gitlab', 'Git'),
    {
      key: 'llm',
      shortLabel: 'LLM',
      roleLabel: 'LLM backend',
      connection: gateway,
      settingsProvider: gateway?.providerId ?? 'openrouter',
      required: true,
    },
    slot('elevenlabs', 'Voice'),
  ]
}

/**
 * Lost access outranks whatever status is stored, but failing syncs count only while connected. No
 * connection is treated like a disconnected one.
 */
export function slotStatus({ connection, required }: Slot): SlotStatus {
  if (connection?.accessLost) return 'error'
  const status = connection?.status ?? 'disconnected'
  if (status === 'connected' && connection?.syncFails) return 'failing'
  if (status !== 'disconnected') return status
  return required ? 'missing' : 'off'
}

/**
 * The `Record` type makes a new status fail to compile until it has a label and a tone.
 */
const STATUSES: Record<SlotStatus, { label: string; tone: Tone }> = {
  connected: { label: 'Connected', tone: 'ok' },
  error: { label: 'Connection error', tone: 'bad' },
  failing: { label: 'Sync failed', tone: 'bad' },
  connecting: { label: 'Connecting…', tone: 'warn' },
  missing: { label: 'Not configured', tone: 'warn' },
  off: { label: 'Off', tone: 'off' },
}

export function slotStatusLabel(status: SlotStatus): string {
  return STATUSES[status].label
}

export function toneForStatus(status: SlotStatus): Tone {
  return STATUSES[status].tone
}

/** The worst of all, or how many are connected. */
export function blendStatus(statuses: readonly SlotStatus[]): { tone: Tone; label: string } {
  // The checks run from worst to mildest, so one error hides a missing service.
  if (statuses.includes('error')) return { tone: 'bad', label: 'Connection issue' }
  if (statuses.includes('failing')) return { tone: 'bad', label: 'Sync failed' }
  if (statuses.includes('connecting')) return { tone: 'warn', label: 'Connecting…' }
  if (statuses.includes('missing')) return { tone: 'warn', label: 'Setup needed' }
  // "off" is not counted: four connected services and one that is off give "4 connected".
  const connected = statuses.filter(status => status === 'connected').length
  return { tone: 'ok', label: `${connected} connected` }
}

/**
 * A connection's own name wins even when it is disconnected. Without one, the LLM slot reads "LLM
 * backend" and confluence "Docs".
 */
export function slotName({ connection, roleLabel, shortLabel }: Slot): string {
  return connection?.displayName ?? roleLabel ?? shortLabel
}
