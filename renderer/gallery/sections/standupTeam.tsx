/*
 * Shows the standup view for teams of different sizes, from no team at all to fifteen members. The
 * buttons set a member count, the team detail is derived from it on render, and the view receives
 * both the team and its detail. Loading the module also adds the sample team functions to
 * window.quartzMill.
 */
import { useState } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { CommitDiffPanel } from '../../development/diff/CommitDiffPanel'
import { Button } from '../../foundation/components/Button'
import { StandupView } from '../../standups/StandupView'
import { sampleProjects } from '../sampleRepositories'
import { sampleSpace, sampleTeam, teamBridge } from '../sampleTeam'
import { sampleTickets } from '../sampleWork'
import { useShownTheme } from '../useShownTheme'

export const title = 'Standup team'
export const order = 208

// Merges at import instead of replacing the object, so functions that another section has put
// there remain unless teamBridge has the same name.
Object.assign(window, { quartzMill: { ...window.quartzMill, ...teamBridge } })

const connections: ConnectionSummary[] = [
  {
    id: 'deepgram',
    quartzmillWorkspaceId: 'northgate',
    providerId: 'deepgram',
    displayName: 'Deepgram',
    status: 'connected',
  },
]
const nothing = () => {}
const tickets = sampleTickets()

export function Section() {
  // Undefined means that no team exists, while 0 means a team without members.
  const [memberCount, setMemberCount] = useState<number | undefined>(5)
  const themeId = useShownTheme()
  // Compares with undefined because a plain truth test would treat 0 as no team. Choosing 0
  // therefore still calls sampleTeam(0), and only "No team" leaves both team and teamDetail
  // undefined.
  const detail = memberCount === undefined ? undefined : sampleTeam(memberCount)
  return (
    <>
      <div className="gallery__line">
        {[undefined, 0, 1, 5, 15].map(count => (
          <Button
            key={String(count)}
            small
            aria-pressed={count === memberCount}
            onClick={() => setMemberCount(count)}
          >
            {count === undefined ? 'No team' : `A team of ${count}`}
          </Button>
        ))}
      </div>
      <div className="gallery__view">
        <StandupView
          team={detail?.team}
          teamDetail={detail}
          activeJiraSpaceId={sampleSpace.id}
          projects={[sampleSpace]}
          connections={connections}
          gitlabProjects={sampleProjects}
          tickets={tickets}
          isSyncingJira={false}
          isSyncingGitLab={false}
          onRefreshTeams={async () => {}}
          onSyncJiraProject={nothing}
          onSyncGitLab={nothing}
          onPresentationActiveChange={nothing}
          onLoss={nothing}
          renderCommit={open => <CommitDiffPanel {...open} themeId={themeId} />}
        />
      </div>
    </>
  )
}
