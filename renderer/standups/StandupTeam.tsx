/*
 * Shows one team's standup page: its tools, its members, its past runs, and the dialogs and the
 * meeting opened from there. The work is done by useTeamStandup, which receives the team and
 * nearly all the props and returns the runs, brief, meeting, failures and busy flags drawn here.
 * This component itself keeps only which past run is open, and in what form. The team record is
 * enough to draw the page; members and editing wait for the matching detail.
 */
import { FileText, GitBranch, Pencil, Play, SquareKanban, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { ConnectionSummary } from '../../shared/connections/connections'
import type { Ticket } from '../../shared/jira/jiraTickets'
import type { StandupRun } from '../../shared/standups/standupRuns'
import type { Team, TeamDetail } from '../../shared/teams/teams'
import { Avatar } from '../foundation/components/Avatar'
import { Banner } from '../foundation/components/Banner'
import { Button } from '../foundation/components/Button'
import { EmptyState } from '../foundation/components/EmptyState'
import { Heading } from '../foundation/components/Heading'
import { IconButton } from '../foundation/components/IconButton'
import { useConfirm } from '../foundation/components/useConfirm'
import { ViewSectionHeader } from '../foundation/components/ViewSectionHeader'
import { countOf } from '../model/countOf'
import { StandupHistoryRow } from './history/StandupHistoryRow'
import { StandupNotesDialog } from './history/StandupNotesDialog'
import { StandupReplayDialog } from './history/StandupReplayDialog'
import { StandupRunner, type StandupRunnerProps } from './runner/StandupRunner'
import { TeamBriefDialog } from './TeamBriefDialog'
import { useTeamAvatars } from './useTeamAvatars'
import { useTeamStandup } from './useTeamStandup'

/**
 * Limits the faces only. A team of eleven shows eight avatars, while the facts beside them still
 * count all eleven members.
 */
const MOST_AVATARS = 8

export interface StandupTeamProps {
  /** The key and name of the Jira space. */
  title: string
  /**
   * Available before the detail is, so the name, the repositories, the window and the audio
   * setting are read from here.
   */
  team: Team
  /** The team with its members. For a moment it may still be the team that was shown before. */
  teamDetail?: TeamDetail
  /** Why the team's detail couldn't be loaded. */
  teamFailure?: string
  connections: readonly ConnectionSummary[]
  /** The tickets of the active space. */
  tickets: readonly Ticket[]
  isSyncingJira: boolean
  isSyncingGitLab: boolean
  onRefreshTeams: () => Promise<void>
  /**
   * Called with the team's own activity window as the comment window, so both cover the same
   * hours.
   */
  onSyncJiraProject: (projectId: string, commentWindowHours: number) => void
  onSyncGitLab: (input: { projectIds: string[] }) => void
  onPresentationActiveChange: (active: boolean) => void
  /** Called with what a meeting's transcript lacks. Another view may be shown by then. */
  onLoss: (loss: string) => void
  /**
   * Handed on untouched to the meeting, which is why it takes its type from there.
   */
  renderCommit: StandupRunnerProps['renderCommit']
  onEdit: () => void
  /** Called before the team goes from the list. */
  onDeleted: () => void
}

/**
 * The props that aren't named here stay together, since the standup hook needs them as a group.
 */
export function StandupTeam({ title, team, teamDetail, teamFailure, ...props }: StandupTeamProps) {
  const { isSyncingJira, isSyncingGitLab } = props
  // The callbacks for refreshing teams, for losses and for deletion aren't used in this component;
  // they reach the hook through this spread. Leaving the spread out would cut them off.
  const standup = useTeamStandup({ team, ...props })
  // Runs that are undefined hide the history altogether, whereas an empty list shows it with "No
  // standups run yet". The meeting and the brief are likewise drawn only while they exist.
  const { runs, meeting, brief, running } = standup
  // The set drops repeated messages, so one cause reported in two places gives one banner. It also
  // keeps the banners' keys unique, because the message itself is the key. The filter takes out
  // absent and empty ones.
  const failures = new Set([standup.failure, teamFailure, standup.runsFailure].filter(Boolean))
  const { confirm, confirmation } = useConfirm()
  // One value for both dialogs, so the notes and the replay can't be open together. It holds the
  // run itself, not its id, so the dialog doesn't depend on the run staying in the list.
  const [opened, setOpened] = useState<{ run: StandupRun; as: 'notes' | 'replay' }>()
  // Detail that still belongs to the previous team is treated as missing. Without this check, team
  // B would for a moment show the members of team A, and the edit button would be enabled on the
  // wrong detail.
  const detail = teamDetail?.team.id === team.id ? teamDetail : undefined
  // Empty until the detail matches, so no faces are drawn. The member count is left out then
  // rather than shown as zero.
  const members = detail?.members ?? []
  // Takes the checked detail, not teamDetail, so no pictures are looked up for the team shown
  // before. The result is shared by the member row, the history, the replay and the brief.
  const avatars = useTeamAvatars(detail, props.tickets)
  const { jiraProjectId, gitlabProjectIds, activityWindowHours } = team
  const close = () => setOpened(undefined)

  // Nothing is deleted unless the question is answered with yes. The question itself is drawn by
  // the confirmation element at the end of the page, so that has to stay there for the wait to
  // end.
  const confirmDelete = async () => {
    const question = `Delete team ${team.name}? Standup history for this team will no longer be reachable.`
    if (await confirm('Delete team', question, 'Delete team')) await standup.deleteTeam()
  }

  return (
    <>
      <ViewSectionHeader
        label="Team"
        title={title}
        actions={
          <div className="standup-tools">
            <Button
              small
              look="ghost"
              icon={SquareKanban}
              tooltip="Sync Jira"
              busy={isSyncingJira}
              disabled={!jiraProjectId}
              onClick={() => jiraProjectId && props.onSyncJiraProject(jiraProjectId, activityWindowHours)}
            >
              Jira
            </Button>
            <Button
              small
              look="ghost"
              icon={GitBranch}
              tooltip="Sync GitLab"
              busy={isSyncingGitLab}
              disabled={gitlabProjectIds.length === 0}
              onClick={() => props.onSyncGitLab({ projectIds: gitlabProjectIds })}
            >
              GitLab
            </Button>
            <Button
              small
              look="ghost"
              icon={FileText}
              tooltip="View the overnight brief (generated on first open; refreshed nightly)"
              busy={running.brief}
              onClick={standup.openBrief}
            >
              Brief
            </Button>
            <IconButton small icon={Pencil} label="Edit team" disabled={!detail} onClick={props.onEdit} />
            <IconButton
              small
              icon={Trash2}
              label="Delete team"
              busy={running.delete}
              onClick={confirmDelete}
            />
          </div>
        }
      />
      {[...failures].map(failure => (
        <Banner key={failure} tone="bad">
          {failure}
        </Banner>
      ))}
      <div className="standup-team">
        <div className="standup-team__people">
          {members.slice(0, MOST_AVATARS).map(({ id, displayName }) => (
            <Avatar key={id} large name={displayName} url={avatars.get(id)} tooltip={displayName} />
          ))}
        </div>
        <div className="standup-team__words">
          <h3 className="cut">{team.name}</h3>
          <ul className="standup-team__facts">
            {detail && <li>{countOf(members.length, 'member')}</li>}
            <li>{countOf(gitlabProjectIds.length, 'repo')}</li>
            <li>{activityWindowHours}h window</li>
            <li>{team.audioEnabled ? 'Audio on' : 'Audio off'}</li>
          </ul>
        </div>
        <Button look="primary" icon={Play} busy={running.start} onClick={standup.start}>
          Start
        </Button>
      </div>
      {runs && (
        <div className="standup-history qm-scroll">
          <header className="panel__head">
            <Heading
              line
              level={3}
              label="Standup history"
              title={runs.length === 0 ? 'No standups run yet' : countOf(runs.length, 'run')}
            />
          </header>
          {runs.length === 0 && (
            <EmptyState>Start a standup and attendance will be recorded here.</EmptyState>
          )}
          <ul className="standup-runs">
            {runs.map(run => (
              <StandupHistoryRow
                key={run.id}
                run={run}
                avatars={avatars}
                onReplay={() => setOpened({ run, as: 'replay' })}
                onOpenNotes={() => setOpened({ run, as: 'notes' })}
              />
            ))}
          </ul>
        </div>
      )}
      {opened?.as === 'notes' && <StandupNotesDialog run={opened.run} onClose={close} />}
      {opened?.as === 'replay' && <StandupReplayDialog run={opened.run} avatars={avatars} onClose={close} />}
      {brief && (
        <TeamBriefDialog
          brief={brief}
          avatars={avatars}
          teamName={team.name}
          regenerating={running.brief ?? false}
          onRegenerate={standup.regenerateBrief}
          onClose={standup.closeBrief}
        />
      )}
      {meeting && (
        <StandupRunner
          {...meeting}
          renderCommit={props.renderCommit}
          onPresentationActiveChange={props.onPresentationActiveChange}
          onEnd={loss => standup.endMeeting(meeting, loss)}
        />
      )}
      {confirmation}
    </>
  )
}
