/*
 * Reads the workspace's flags, keeps those that aim at one of the given tickets or sprints, and
 * shows them as rows, the gravest first. The full mode shows every flag in scope, the summary a
 * few and a way to the rest. Dismissing and snoozing go from a row back to useRiskFlags, and the
 * list changes only once the flags have been read again.
 */
import './riskRadar.css'
import { useMemo } from 'react'
import { riskSeverities } from '../../../shared/insights/radar'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { joinClassNames } from '../../foundation/joinClassNames'
import { useFocusAfterWork } from '../../foundation/layers/useFocusAfterWork'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import { countOf } from '../../model/countOf'
import { gravestFirst } from '../gravestFirst'
import { RiskFlagRow } from './RiskFlagRow'
import { isFlagInScope } from './riskFlags'
import { useRiskFlags } from './useRiskFlags'

/**
 * The summary cuts the list after sorting, so these are the gravest ones.
 */
const MOST_IN_SUMMARY = 3

export interface RiskRadarCardsProps {
  mode?: 'summary' | 'full'
  /** The name of the Jira space that the sprints and tickets belong to. */
  scopeLabel?: string
  sprints: readonly { id: string }[]
  tickets: readonly { id: string }[]
  onExplain?: (question: AssistantQuestion) => void
  /**
   * Without it the summary has neither the "Open" button nor the one that names how many more
   * there are.
   */
  onOpenRadar?: () => void
}

/** What the radar found in the Jira space that is shown. */
export function RiskRadarCards({
  mode = 'full',
  scopeLabel,
  sprints,
  tickets,
  onExplain,
  onOpenRadar,
}: RiskRadarCardsProps) {
  const { flags, failure, busyFlagId, dismiss, snooze } = useRiskFlags()
  // Sets keep the lookup quick when there are many flags. They are rebuilt when either list is a
  // new array, so a caller that creates its arrays on each render also causes a new filtering and
  // sorting.
  const scope = useMemo(() => ({ tickets: idsOf(tickets), sprints: idsOf(sprints) }), [tickets, sprints])
  // Empty while the flags are still unread. The count in the heading and the message about no
  // risks therefore test the flags themselves too.
  const scoped = useMemo(
    () =>
      gravestFirst(
        (flags ?? []).filter(flag => isFlagInScope(flag, scope.tickets, scope.sprints)),
        ({ kind }) => riskSeverities[kind],
      ),
    [flags, scope],
  )
  const compact = mode === 'summary'
  // With 5 flags in scope the summary hides 2. With 2 flags this is -1, hence the test for more
  // than 0 below.
  const hidden = compact ? scoped.length - MOST_IN_SUMMARY : 0

  // A dismissed row takes its focused button along; this brings the focus back into the section
  // once no flag is busy.
  const radar = useFocusAfterWork<HTMLElement>(busyFlagId !== undefined)
  return (
    <section ref={radar} className={joinClassNames('risk-radar', compact && 'panel')}>
      <header className="panel__head">
        <Heading
          line
          label="Risk radar"
          title={flags && (compact ? countFlags(scoped.length) : `Needs a look (${scoped.length})`)}
        />
        <p className="muted small cut">
          {compact ? `${scopeLabel || 'Current Jira scope'} only` : scopeLabel && explainScope(scopeLabel)}
        </p>
        {compact && onOpenRadar && (
          <Button small className="push" onClick={onOpenRadar}>
            Open
          </Button>
        )}
      </header>
      {failure && <EmptyState>{failure}</EmptyState>}
      {flags && scoped.length === 0 && (
        <EmptyState>No active ticket or sprint risks in this Jira space.</EmptyState>
      )}
      <ul>
        {scoped.slice(0, compact ? MOST_IN_SUMMARY : undefined).map(flag => (
          <RiskFlagRow
            key={flag.id}
            flag={flag}
            compact={compact}
            busy={flag.id === busyFlagId}
            onDismiss={dismiss}
            onExplain={onExplain}
            onSnooze={snooze}
          />
        ))}
      </ul>
      {hidden > 0 && onOpenRadar && (
        <Button small look="ghost" className="risk-radar__more" onClick={onOpenRadar}>
          View {hidden} more
        </Button>
      )}
    </section>
  )
}

function countFlags(count: number): string {
  return count === 0 ? 'No scoped flags' : countOf(count, 'scoped flag')
}

/**
 * Must agree with isFlagInScope, which leaves out churn flags.
 */
function explainScope(scopeLabel: string): string {
  return `${scopeLabel} only. Global file-churn flags are excluded until they can be mapped to a Jira space.`
}

function idsOf(records: readonly { id: string }[]): ReadonlySet<string> {
  return new Set(records.map(({ id }) => id))
}
