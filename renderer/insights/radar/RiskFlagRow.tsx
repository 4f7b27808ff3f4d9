/*
 * Draws one flag of the risk radar as a list item with its kind, its title and its actions. It
 * keeps no state: the buttons hand the flag's id, or a ready question about it, to the callbacks
 * of the parent.
 */
import { AlarmClock, Sparkles, TriangleAlert, X } from 'lucide-react'
import type { RiskFlag } from '../../../shared/insights/radar'
import { Button } from '../../foundation/components/Button'
import { IconButton } from '../../foundation/components/IconButton'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import { formatDateTime } from '../../model/formatDateTime'
import { buildExplainPrompt, kindLabels } from './riskFlags'

interface RiskFlagRowProps {
  flag: RiskFlag
  /**
   * True while a change to this very flag is under way; it disables the buttons of this row only.
   */
  busy: boolean
  compact: boolean
  onDismiss: (flagId: string) => void
  onExplain?: (question: AssistantQuestion) => void
  /**
   * Takes the id alone. The three days named in the button's label are set in useRiskFlags, so
   * both must change together.
   */
  onSnooze: (flagId: string) => void
}

export function RiskFlagRow({ flag, busy, compact, onDismiss, onExplain, onSnooze }: RiskFlagRowProps) {
  const { id, kind, title, computedAt } = flag
  // Undefined without onExplain, and then no button is drawn. Both shapes of the button, icon and
  // text, share these props.
  const explain = onExplain && {
    icon: Sparkles,
    small: true,
    disabled: busy,
    look: 'ghost' as const,
    tooltip: 'Ask the assistant to explain this flag with the evidence pre-loaded',
    'data-once': true,
    onClick: () => onExplain(buildExplainPrompt(flag)),
  }
  return (
    <li className="qm-row risk-flag">
      <span className="risk-flag__kind" data-tone="warn">
        <TriangleAlert size={14} />
        {kindLabels[kind]}
      </span>
      <span className="risk-flag__title cut">{title}</span>
      {!compact && <span className="risk-flag__time">computed {formatDateTime(computedAt)}</span>}
      <span className="risk-flag__actions">
        {explain &&
          (compact ? <IconButton label="Explain" {...explain} /> : <Button {...explain}>Explain</Button>)}
        <IconButton
          small
          icon={AlarmClock}
          label="Snooze for 3 days"
          disabled={busy}
          onClick={() => onSnooze(id)}
        />
        <IconButton small icon={X} label="Dismiss this flag" disabled={busy} onClick={() => onDismiss(id)} />
      </span>
    </li>
  )
}
