/*
 * Edits a team or sets up a new one, holding the draft that the sections for repositories, sound,
 * transcription and members show and change. The sections report partial changes to `change`, and
 * nothing of the draft goes to `onSave` until Save is pressed. Saving and generating all clips go
 * through `run`, which keeps the busy state and turns failures into the banner. Clips and pictures
 * made through `useMemberMedia` are the exception: they are stored at once, so closing tells the
 * caller about them.
 */
import './teamEdit.css'
import { useState } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { TeamDetail } from '../../../shared/teams/teams'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Dialog } from '../../foundation/components/Dialog'
import { Field } from '../../foundation/components/Field'
import { useConfirm } from '../../foundation/components/useConfirm'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { failureText } from '../../foundation/failureText'
import { useNewestReply } from '../../foundation/useNewestReply'
import { settleModelId, useTranscriptionModels } from '../transcriptionModels'
import { usableTranscriptionProviders } from '../usableTranscriptionProviders'
import { listMemberCandidates } from './listMemberCandidates'
import { TeamMembers } from './TeamMembers'
import { TeamRepositories } from './TeamRepositories'
import { TeamSound } from './TeamSound'
import { TeamTranscription } from './TeamTranscription'
import { SAVE_FIRST, useMemberMedia } from './useMemberMedia'
import { usePlayer } from './usePlayer'
import { memberOf, type SavedTeam, savedTeamOf, type TeamDraft, useTeamDraft } from './useTeamDraft'

interface TeamEditDialogProps {
  connections: readonly ConnectionSummary[]
  /** The team that is edited. Absent for a new one. */
  detail?: TeamDetail
  gitlabProjects: readonly GitLabProject[]
  /** The space that a new team is for. */
  lockedJiraProjectId?: string
  projects: readonly Project[]
  tickets: readonly Ticket[]
  /**
   * Has to reject when saving fails: a promise that resolves makes the dialog drop the draft and
   * close.
   */
  onSave: (saved: SavedTeam) => Promise<void>
  /** Makes the audio clips that a stored team lacks. */
  onRenderAudio: (teamId: string) => Promise<void>
  /** `hasNewMedia` tells of clips and pictures that were made here. They are stored even if the rest isn't saved. */
  onClose: (hasNewMedia: boolean) => void
}

/**
 * The message in the banner above the buttons. There is one at a time, so a newer one replaces it.
 */
interface News {
  tone: 'ok' | 'bad'
  text: string
}

export function TeamEditDialog({
  detail,
  projects,
  lockedJiraProjectId,
  onClose,
  ...props
}: TeamEditDialogProps) {
  // What the user typed, without the derived transcription values that `draft` adds below. The
  // space passed as a default is the locked one, or else the first of the projects.
  const {
    draft: typed,
    change,
    isChanged,
    forgetChanges,
  } = useTeamDraft(detail, lockedJiraProjectId ?? projects[0]?.id ?? '')
  // The task that is running, or undefined when idle. A save blocks Cancel and dismissal, while a
  // render only marks the "Generate all" button as busy.
  const [busy, setBusy] = useState<'save' | 'render'>()
  const [news, setNews] = useState<News>()
  const [pickedId, setPickedId] = useState('')
  const { confirm, confirmation } = useConfirm()
  const player = usePlayer()
  // Called without a text, it takes the banner away, also one that tells of a success.
  const tellFailure = (text?: string) => setNews(text ? { tone: 'bad', text } : undefined)
  // Gets the voice as chosen in the dialog, not the saved one, so that it can tell whether the two
  // differ.
  const media = useMemberMedia({ detail, voiceId: typed.defaultVoiceId, player, onFailure: tellFailure })

  const managed = useNewestReply('all', () => window.quartzMill.getManagedServiceCapabilities())
  const providers = usableTranscriptionProviders(props.connections, managed)
  // Until a provider is chosen, the first usable one stands in. With providers A and B and nothing
  // typed, the models of A are asked for and A is shown as selected.
  const transcriptionProvider = typed.transcriptionProvider ?? providers[0]
  const models = useTranscriptionModels(transcriptionProvider)
  // The draft as it is shown and saved. The provider and model are worked out on each render
  // instead of being written back with `change`, so merely opening the dialog doesn't call
  // `change` for them. Use this one rather than `typed` for saving, or a provider that the user
  // saw but never touched would be left out.
  const draft: TeamDraft = {
    ...typed,
    transcriptionProvider,
    transcriptionModel: transcriptionProvider
      ? settleModelId(transcriptionProvider, models, typed.transcriptionModel)
      : '',
  }

  // Follows the space in the draft. If another space is chosen, a picked person who isn't on its
  // tickets is no longer found below, and so is no longer picked.
  const candidates = listMemberCandidates(props.tickets, draft.jiraProjectId)
  // Found anew on each render, so a pick lapses as soon as the person is among the members.
  // Without that check, Save could add the same person twice.
  const picked = candidates.find(
    ({ id }) => id === pickedId && draft.members.every(({ jiraUserId }) => jiraUserId !== id),
  )

  // Runs one task and never rejects: what `action` throws ends up in the banner, with `fallback`
  // for `failureText` to use. The old message goes before the action starts, so news that the
  // action sets itself stays.
  async function run(task: 'save' | 'render', fallback: string, action: () => Promise<void>) {
    setBusy(task)
    setNews(undefined)
    try {
      await action()
    } catch (error) {
      tellFailure(failureText(error, fallback))
    } finally {
      setBusy(undefined)
    }
  }
  const save = () =>
    run('save', 'Unable to save team.', async () => {
      // A person who is picked but not added yet is added, too: people forget to press "Add" for the last one.
      const members = picked ? [...draft.members, memberOf(picked)] : draft.members
      // The steps below depend on this one. If it rejects, they are skipped, and the dialog stays
      // open with the draft and the failure. `savedTeamOf` is called in here as well, so an error
      // from it would be shown in the same way.
      await props.onSave(savedTeamOf({ ...draft, members }, detail?.team, props.connections))
      forgetChanges()
      onClose(false)
    })
  const generateAll = async (teamId: string) => {
    // Clips are made with the saved voice. If voice A is stored and B is chosen in the dialog, the
    // user is asked to save first, and no request is made.
    if (!media.isVoiceSaved) return tellFailure(SAVE_FIRST)
    await run('render', 'Unable to generate audio.', async () => {
      await props.onRenderAudio(teamId)
      setNews({ tone: 'ok', text: 'Audio generated.' })
    })
  }

  // Leaves without asking, for Cancel, for the dialog's own close button and for a confirmed
  // dismissal. The draft is dropped, but stored media can't be taken back, so `hasNew` is passed
  // on.
  function close() {
    forgetChanges()
    onClose(media.hasNew)
  }
  /** Called for Escape and for a click beside the dialog, which may happen by accident. */
  const dismiss = async () => {
    // A save that is under way will close the dialog itself if it succeeds, and needs it open to
    // show a failure.
    if (busy === 'save') return
    // An unchanged draft closes at once, since `confirm` is only reached if something was changed.
    if (!isChanged || (await confirm('Discard changes?', 'The team stays as it was.', 'Discard'))) close()
  }

  return (
    <>
      <Dialog
        label="Team"
        title={detail ? 'Edit team' : 'New team'}
        className="team-edit"
        onClose={close}
        onDismiss={dismiss}
      >
        <div className="team-edit__columns">
          <div className="team-edit__team qm-scroll">
            <Field label="Name">
              <input
                className="qm-input"
                autoFocus={!detail}
                value={draft.name}
                onChange={event => change({ name: event.target.value })}
              />
            </Field>
            <div className="team-edit__place">
              <Field label="Jira space">
                <SearchableSelect
                  placeholder="Select Jira space"
                  searchPlaceholder="Search Jira spaces"
                  minMenuWidth={320}
                  disabled={lockedJiraProjectId !== undefined || projects.length < 2}
                  value={draft.jiraProjectId}
                  options={projects.map(({ id, key, name }) => ({ value: id, label: `${key} · ${name}` }))}
                  onChange={jiraProjectId => change({ jiraProjectId })}
                />
              </Field>
              <Field label="Activity window (hours)">
                <input
                  type="number"
                  className="qm-input"
                  min={1}
                  max={336}
                  value={draft.activityWindowHours}
                  onChange={event => change({ activityWindowHours: event.target.value })}
                />
              </Field>
            </div>
            <TeamRepositories
              projects={props.gitlabProjects}
              chosenIds={draft.gitlabProjectIds}
              onChange={gitlabProjectIds => change({ gitlabProjectIds })}
            />
            <TeamSound draft={draft} player={player} onChange={change} />
            <TeamTranscription draft={draft} providers={providers} models={models ?? []} onChange={change} />
          </div>
          <TeamMembers
            members={draft.members}
            candidates={candidates}
            picked={picked}
            onPick={setPickedId}
            media={media}
            onGenerateAll={detail && (() => void generateAll(detail.team.id))}
            generatingAll={busy === 'render'}
            canGenerateAll={draft.members.length > 0 && draft.defaultVoiceId !== ''}
            onFailure={tellFailure}
            onChange={members => change({ members })}
          />
        </div>
        {news && <Banner tone={news.tone}>{news.text}</Banner>}
        <footer className="qm-dialog__foot">
          <Button disabled={busy === 'save'} onClick={close}>
            Cancel
          </Button>
          <Button look="primary" busy={busy === 'save'} disabled={!draft.name.trim()} onClick={save}>
            Save
          </Button>
        </footer>
      </Dialog>
      {confirmation}
    </>
  )
}
