import './standupView.css'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import type { GitLabProject } from '../../shared/gitlab/gitlabProjects'
import type { Project } from '../../shared/jira/jiraProjects'
import type { Team } from '../../shared/teams/teams'
import { Button } from '../foundation/components/Button'
import { EmptyState } from '../foundation/components/EmptyState'
import { ViewSectionHeader } from '../foundation/components/ViewSectionHeader'
import { StandupTeam, type StandupTeamProps } from './StandupTeam'
import { TeamEditDialog } from './team/TeamEditDialog'
import { useTeamDialog } from './useTeamDialog'

export interface StandupViewProps extends Omit<StandupTeamProps, 'team' | 'title' | 'onEdit' | 'onDeleted'> {
  /** The team of the active Jira space. */
  team?: Team
  activeJiraSpaceId?: string
  /** Holds the active space only. */
  projects: readonly Project[]
  gitlabProjects: readonly GitLabProject[]
}

/** The team of the active Jira space, and the standups it has held. */
export function StandupView({
  activeJiraSpaceId,
  projects,
  gitlabProjects,
  team,
  ...props
}: StandupViewProps) {
  const dialog = useTeamDialog(props.teamDetail, props.onRefreshTeams)
  /** The focus was on a team that was deleted, so it goes to the button that creates the next one. */
  const [wasDeleted, setWasDeleted] = useState(false)
  const space = projects.find(({ id }) => id === (team?.jiraProjectId ?? activeJiraSpaceId))
  const title = space ? `${space.key} · ${space.name}` : 'Daily standup'
  return (
    <section className="standup-view">
      {team ? (
        // With a key, what was begun for one team, such as its brief, isn't shown for the next one.
        <StandupTeam
          key={team.id}
          {...props}
          team={team}
          title={title}
          onEdit={() => dialog.open(props.teamDetail)}
          onDeleted={() => setWasDeleted(true)}
        />
      ) : (
        <>
          <ViewSectionHeader label="Team" title={title} />
          <EmptyState
            title="No team for this space yet"
            actions={
              <Button
                autoFocus={wasDeleted}
                look="primary"
                icon={Plus}
                disabled={!activeJiraSpaceId}
                onClick={() => dialog.open()}
              >
                Create team
              </Button>
            }
          >
            {activeJiraSpaceId
              ? 'Define the team — members and repos — so standups, briefs, and agent investigations know exactly who and what to look at.'
              : 'Pick a Jira space first, then define its team.'}
          </EmptyState>
        </>
      )}
      {dialog.isOpen && (
        <TeamEditDialog
          connections={props.connections}
          detail={dialog.detail}
          gitlabProjects={gitlabProjects}
          lockedJiraProjectId={dialog.detail ? undefined : activeJiraSpaceId}
          projects={projects}
          tickets={props.tickets}
          onSave={dialog.save}
          onRenderAudio={dialog.renderAudio}
          onClose={dialog.close}
        />
      )}
    </section>
  )
}
