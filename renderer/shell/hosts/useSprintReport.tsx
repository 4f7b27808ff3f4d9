import { type ReactElement, useMemo } from 'react'
import { SprintView, type SprintViewProps } from '../../insights/sprint/SprintView'
import { TaskRow } from '../../work/dashboard/TaskRow'
import {
  activeTeam,
  lastSyncedAt,
  movedOnCount,
  openRouterConnected,
  openTicketId,
  preferencesOf,
  scopedSprints,
  selectedSprint,
  sprintTickets,
} from '../state/derive'
import type { ShellProps } from './ShellProps'

/**
 * The sprint report, which the backlog view is given for its second tab. It stays the same element until something that
 * it shows has changed: for another one the backlog view would draw all of its tickets anew.
 */
export function useSprintReport({ state, actions }: ShellProps): ReactElement {
  const { theme, selectedModelId } = preferencesOf(state)
  const inputs: SprintViewProps = {
    sprints: scopedSprints(state),
    selectedSprint: selectedSprint(state),
    tickets: sprintTickets(state),
    movedOnCount: movedOnCount(state),
    TicketRow: TaskRow,
    selectedTicketId: openTicketId(state),
    openRouterConnected: openRouterConnected(state),
    selectedModelId,
    teamMembers: state.activeTeamDetail?.members,
    teamName: activeTeam(state)?.name,
    themeId: theme,
    jiraLastSyncedAt: lastSyncedAt(state, 'jira'),
    onAskAgent: actions.handleAskAboutSprint,
    onSelectSprint: actions.selectSprint,
    onSelectTicket: actions.openTicketDetail,
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are always the same inputs, in the same order
  return useMemo(() => <SprintView {...inputs} />, Object.values(inputs))
}
