/*
 * Keeps the workspace's conversation going and draws it in a rail at the right. The talk is
 * fetched by workspace id and listened to before any decision about drawing, so closing the rail
 * does not end the listening. The rail stays mounted while it is open, while a question waits, and
 * for a short time after both have ended.
 */
import { memo, useEffect, useState } from 'react'
import { talkOf } from '../../assistant/chat/Talk'
import { AgentRailPanel } from '../../assistant/rail/AgentRailPanel'
import { RightRail } from '../../assistant/rail/RightRail'
import { ViewBoundary } from '../layout/ViewBoundary'
import {
  activeJiraSpaceId,
  activeWorkspaceId,
  jiraConnected,
  openRouterConnected,
  preferencesOf,
  scopedSprints,
  suggestionTicketKeys,
} from '../state/derive'
import type { ShellProps } from './ShellProps'

/**
 * How long the rail stays mounted once it is no longer wanted. An unmount at once would leave no
 * time for it to slide out.
 */
const SLIDE_MS = 300

const Panel = memo(AgentRailPanel)

/** The workspace's assistant. It is listened to also while its rail is closed. */
export function AssistantHost({ state, actions }: ShellProps) {
  const { agentRailOpen: open, agentRailWidth, projects } = state
  const workspaceId = activeWorkspaceId(state) ?? ''
  const talk = talkOf(workspaceId)
  // What `listen` returns serves as the effect's cleanup, so a change of talk ends the old
  // listening before the new one starts.
  useEffect(() => talk.listen('workspace'), [talk])
  // What waits for the end of an answer goes out then, also when the rail was closed meanwhile.
  const waiting = state.agentAskRequest !== undefined
  if (!useLingering(open || waiting, SLIDE_MS)) return null
  return (
    <RightRail
      key={workspaceId}
      open={open}
      called={state.agentRailCalled}
      onAnswerCall={actions.answerAgentCall}
      agentRailWidth={agentRailWidth}
      onAgentRailWidthChange={actions.setAgentRailWidth}
      onAgentRailWidthCommit={width => actions.saveAgentSettings({ agentRailWidth: width })}
    >
      <ViewBoundary>
        <Panel
          workspaceId={workspaceId}
          talk={talk}
          openRouterConnected={openRouterConnected(state)}
          jiraConnected={jiraConnected(state)}
          preferences={preferencesOf(state)}
          activeProject={projects.find(({ id }) => id === activeJiraSpaceId(state))}
          sprints={scopedSprints(state)}
          suggestionTicketKeys={suggestionTicketKeys(state)}
          askRequest={state.agentAskRequest}
          onTakeAskRequest={actions.takeAskRequest}
          onSaveSettings={actions.saveAgentSettings}
          onConnectOpenRouter={actions.connectOpenRouter}
          onClose={actions.toggleAgentRail}
        />
      </ViewBoundary>
    </RightRail>
  )
}

/** Whether something is still in the page that leaves it some time after its end. */
function useLingering(wanted: boolean, lingerMs: number): boolean {
  // Starts as wanted, so a rail that is closed at first isn't mounted just to linger.
  const [present, setPresent] = useState(wanted)
  // Set while rendering, which React allows under a condition that soon turns false: it renders
  // again at once, and `present` is true by then.
  if (wanted && !present) setPresent(true)
  // With 300 ms, a rail closed at 0 leaves at 300. Opened again at 100, the cleanup clears the
  // timer and it never leaves the page.
  useEffect(() => {
    if (wanted) return
    const timer = setTimeout(() => setPresent(false), lingerMs)
    return () => clearTimeout(timer)
  }, [wanted, lingerMs])
  return wanted || present
}
