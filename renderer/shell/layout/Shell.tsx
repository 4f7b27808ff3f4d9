/*
 * Lays out the page from the rail, the canvas, the assistant and the dialogs, and gives all of
 * them the same state and actions. Around them it sets two contexts: the workspace that drafts
 * belong to, and what is needed to open the tickets and commits an agent cites.
 */
import './shell.css'
import { type CSSProperties, useMemo } from 'react'
import { fitAgentRail } from '../../assistant/rail/RightRail'
import { joinClassNames } from '../../foundation/joinClassNames'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { DraftWorkspaceContext } from '../../foundation/useDraft'
import { AssistantHost } from '../hosts/AssistantHost'
import { Dialogs } from '../hosts/Dialogs'
import type { ShellProps } from '../hosts/ShellProps'
import { viewHosts } from '../hosts/screens'
import { activeWorkspaceId } from '../state/derive'
import { Canvas } from './Canvas'
import { Rail } from './Rail'

/** The page of a workspace: the rail, the view, the assistant, and what lies above them. */
export function Shell(props: ShellProps) {
  const { standupPresentationActive: presenting, railCollapsed, agentRailOpen, agentRailWidth } = props.state
  const { openTicketKey, openCommitSha } = props.actions
  // The keys are compared as one text: every sync brings a new list of projects, mostly with the same keys.
  const projectKeys = props.state.projects.map(({ key }) => key).join(' ')
  // A new context value draws every reader of it anew, so the object stays the same until an
  // action or the text of the keys changes. Keys "AB" and "CD" are compared as "AB CD" and split
  // into a set of two. Without a code view openCommitSha is undefined, as there is nowhere to show
  // a commit.
  const citations = useMemo(
    () => ({
      openTicketKey,
      openCommitSha: viewHosts.code && openCommitSha,
      projectKeys: new Set(projectKeys.split(' ')),
    }),
    [openTicketKey, openCommitSha, projectKeys],
  )
  // While a standup is presented the rail and the assistant are unmounted, not just hidden, so
  // what their components hold themselves is lost.
  return (
    <DraftWorkspaceContext value={activeWorkspaceId(props.state)}>
      <AgentCitationsContext value={citations}>
        <div
          className={joinClassNames(
            'shell',
            presenting && 'shell--presenting',
            railCollapsed && 'shell--rail-collapsed',
            agentRailOpen && 'shell--assistant',
          )}
          style={{ '--agent-rail-width': fitAgentRail(agentRailWidth) } as CSSProperties}
        >
          {!presenting && <Rail {...props} />}
          <Canvas {...props} />
          {!presenting && <AssistantHost {...props} />}
        </div>
        <Dialogs {...props} />
      </AgentCitationsContext>
    </DraftWorkspaceContext>
  )
}
