/*
 * Draws one card for each space it is given, with the tickets finished in a week, the stuck ones,
 * the risk flags and, if the assistant can be asked, a button for that. It keeps no state and
 * leaves nothing out, so the caller decides which spaces appear and in what order.
 */
import { TrendingDown, TrendingUp, TriangleAlert } from 'lucide-react'
import type { SpacePulse } from '../../../shared/insights/insights'
import { Button } from '../../foundation/components/Button'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import { askAboutSpace } from './model/askPrompts'
import { trendTones } from './model/formats'

interface PulseCardsProps {
  spaces: readonly SpacePulse[]
  /**
   * The cards pass the space's projectId as the second argument, which ties the question to that
   * space.
   */
  onAskAgent?: (question: AssistantQuestion, projectId?: string) => void
}

/** How each Jira space did this week, in a line. */
export function PulseCards({ spaces, onAskAgent }: PulseCardsProps) {
  return (
    <ul className="pulse-cards" aria-label="Portfolio pulse">
      {spaces.map(space => {
        // The trend comes ready with the pulse and is not worked out from the two counts. With 8
        // completed after 5 the week before, the pill reads 8/wk and the 5 shows only in the
        // tooltip. A trend that is neither up nor down has no arrow.
        const { projectId, key, name, completedLast7d, completedPrev7d, velocityTrend } = space
        // Both counts are drawn even at 0, then without a tone; from 1 on they warn.
        const { stuckCount, riskFlagCount } = space
        return (
          <li key={projectId} className="pulse-card">
            <span className="key">{key}</span>
            <span className="pulse-card__name cut">{name}</span>
            <span
              className="qm-pill"
              data-tone={trendTones[velocityTrend]}
              data-tooltip={`Completed ${completedLast7d} last 7d vs ${completedPrev7d} the week before`}
            >
              {velocityTrend === 'up' && <TrendingUp />}
              {velocityTrend === 'down' && <TrendingDown />}
              {completedLast7d}/wk
            </span>
            <span
              className="qm-pill"
              data-tone={stuckCount > 0 ? 'warn' : undefined}
              data-tooltip="Open tickets, begun and without a move for 5+ days"
            >
              {stuckCount} stuck
            </span>
            <span
              className="qm-pill"
              data-tone={riskFlagCount > 0 ? 'warn' : undefined}
              data-tooltip="Active risk-radar flags in this space"
            >
              <TriangleAlert />
              {riskFlagCount}
            </span>
            {onAskAgent && (
              <Button
                small
                look="ghost"
                data-once
                onClick={() => onAskAgent(askAboutSpace(space), projectId)}
              >
                Drill in
              </Button>
            )}
          </li>
        )
      })}
    </ul>
  )
}
