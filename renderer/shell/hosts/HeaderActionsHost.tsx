/*
 * Puts two buttons in the header: one opens the dialog for a new task, the other opens or closes
 * the assistant's rail.
 */
import { Plus, Sparkles } from 'lucide-react'
import { IconButton } from '../../foundation/components/IconButton'
import { nameShortcut } from '../../foundation/nameShortcut'
import { HeaderActionCluster } from '../rail/GlobalHeader'
import type { ShellProps } from './ShellProps'

export function HeaderActionsHost({ state, actions }: ShellProps) {
  // Names what a press will do, not how things are; `aria-pressed` tells whether the rail is open.
  const label = state.agentRailOpen ? 'Close AI agent' : 'Open AI agent'
  return (
    <HeaderActionCluster>
      <IconButton icon={Plus} label="New Task" look="primary" onClick={actions.openNewTask} />
      <IconButton
        icon={Sparkles}
        label={label}
        tooltip={`${label} (${nameShortcut('J')})`}
        aria-pressed={state.agentRailOpen}
        onClick={actions.toggleAgentRail}
      />
    </HeaderActionCluster>
  )
}
