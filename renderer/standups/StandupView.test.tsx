/*
 * Runs StandupView in a real browser page against an in-memory bridge that is put on
 * window.quartzMill. Before each test the drafts are forgotten and a new bridge is built, whose
 * answers suit most of the cases; a test then replaces single methods on that object, draws the
 * view with show() and works it by role and name as a user would. Where the order of events
 * matters, heldAnswer keeps a promise open until the test gives or fails it. endingTranscripts and
 * endingNotes are shared by the whole module, so work is kept there by run id and not by test.
 */
import '../foundation/look/index.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { QuartzMillBridge } from '../../shared/contract'
import type { TeamBrief } from '../../shared/insights/teamActivity'
import type { StandupRun } from '../../shared/standups/standupRuns'
import type { TeamAssetData } from '../../shared/teams/teamAssets'
import type { TeamDetail } from '../../shared/teams/teams'
import { draw } from '../foundation/testing/draw'
import { heldAnswer, settled } from '../foundation/testing/heldAnswer'
import { forgetDrafts } from '../foundation/useDraft'
import { connectionOf } from '../model/testing/connections'
import { sampleTicket } from '../model/testing/sampleTicket'
import { endingNotes, endingTranscripts } from './endingRuns'
import { StandupView, type StandupViewProps } from './StandupView'

const times = { createdAt: '2026-03-02T08:00:00.000Z', updatedAt: '2026-03-02T08:00:00.000Z' }
const ada = { id: 'ada', displayName: 'Ada Lovelace' }
/**
 * The one team that the tests start from. It has no assets, so a standup still has all its audio
 * to ask for, and transcription is off, so only a test that turns it on gets as far as recording.
 * Tests spread this object and never change it in place.
 */
const detail: TeamDetail = {
  team: {
    ...times,
    id: 'core',
    quartzmillWorkspaceId: 'home',
    name: 'Core',
    jiraProjectId: 'pay',
    gitlabProjectIds: [],
    activityWindowHours: 48,
    audioEnabled: true,
    defaultVoiceId: 'rachel',
    transcriptionEnabled: false,
    transcriptionModel: 'whisper',
  },
  members: [{ ...times, ...ada, teamId: 'core', jiraUserId: 'ada', sortOrder: 0 }],
  assets: [],
}
const { team } = detail
const source = { providerId: 'jira', externalId: '1', url: '' }
const brief: TeamBrief = { teamId: 'core', generatedAt: times.createdAt, members: [] }
/**
 * Has no completedAt, so the history shows it as not finished. Its exact label depends on whether
 * work is kept for the id 'run' in endingTranscripts.
 */
const run = {
  ...times,
  id: 'run',
  teamId: 'core',
  runDate: '2026-03-02',
  startedAt: times.createdAt,
  attendance: [{ memberId: 'ada', displayName: 'Ada Lovelace', present: true, sortOrder: 0 }],
}

/**
 * Partial, because only the methods that a test reaches are given. A test that goes further, such
 * as one that saves a team, has to add the missing ones itself.
 */
let bridge: Partial<QuartzMillBridge>
const onRefreshTeams = vi.fn(async () => {})
/**
 * The exact match matters for names that contain each other: without it, 'Generate' would also
 * find 'Regenerate' and 'Generate all'. A regular expression is matched as it stands, which is how
 * /^Notes/ finds a button whose name goes on after that word.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

beforeEach(async () => {
  // Drafts outlast the view that they were typed in, as a test below shows, so without this an
  // edit begun in one test would turn up in the next.
  forgetDrafts()
  await page.viewport(1120, 720)
  // The mock is made once for all tests, and one of them counts its calls. Clearing drops the
  // calls but keeps the implementation.
  onRefreshTeams.mockClear()
  bridge = {
    listStandupRuns: async () => [run],
    getTeam: async () => detail,
    getTeamActivity: async () => ({
      team,
      since: times.createdAt,
      members: detail.members.map(member => ({
        member,
        tickets: [],
        statusChanges: [],
        comments: [],
        commits: [],
      })),
    }),
    // No brief is stored, so the first press of "Brief" has to generate one.
    getTeamBrief: async () => undefined,
    generateTeamBrief: vi.fn(async () => brief),
    // The failure comes late enough for a disabled button to lose the focus.
    renderTeamAudio: async () => {
      await new Promise(resolve => setTimeout(resolve, 50))
      throw new Error('The voice was withdrawn.')
    },
    listElevenLabsVoices: async () => [],
    getManagedServiceCapabilities: () => Promise.reject(new Error('Signed out.')),
    // Deepgram's list fails while every other provider offers the one model. The tests about a
    // chosen or an emptied model rely on this difference.
    listTranscriptionModels: async provider => {
      if (provider === 'deepgram') throw new Error('offline')
      return [{ id: 'whisper', name: 'Whisper' }]
    },
  }
  // Must be configurable, or the second test would throw when it defines the property again with
  // another object. The page gets the same object that the variable holds, so a method that is
  // replaced after drawing still takes effect.
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: bridge })
})

/**
 * The given props are spread last and win over the defaults, even when they are undefined: show({
 * team: undefined }) draws the view without a team. Called again within a test, it hands new props
 * to the view that is already there, so an open dialog stays open.
 */
const show = (props: Partial<StandupViewProps> = {}) =>
  draw(
    <StandupView
      team={team}
      teamDetail={detail}
      activeJiraSpaceId="pay"
      projects={[{ id: 'pay', source, providerId: 'jira', key: 'PAY', name: 'Payments', selected: true }]}
      connections={[]}
      gitlabProjects={[]}
      tickets={[
        sampleTicket({ key: 'PAY-1', assignee: ada, reporter: { id: 'joan', displayName: 'Joan Clarke' } }),
      ]}
      isSyncingJira={false}
      isSyncingGitLab={false}
      onRefreshTeams={onRefreshTeams}
      onSyncJiraProject={() => {}}
      onSyncGitLab={() => {}}
      onPresentationActiveChange={() => {}}
      onLoss={() => {}}
      renderCommit={() => null}
      {...props}
    />,
  )

/** A complete picture. For one that can't be read, initials would be shown. */
const face = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAACAkQBADs='

// Two sources fail apart from each other: the history through the bridge, the members through the
// teamFailure prop. Each reason has to be shown.
test("members and standups that can't be read are not taken for none", async () => {
  bridge.listStandupRuns = () => Promise.reject(new Error('The disk is full.'))
  show({ teamDetail: undefined, teamFailure: 'The file is locked.' })
  for (const failure of ['The disk is full.', 'The file is locked.'])
    await expect.element(page.getByText(failure)).toBeVisible()
  // Read once, and only after both failures are visible. Earlier, the texts could be absent simply
  // because nothing had been loaded yet.
  expect(document.body.textContent).not.toMatch(/0 members|No standups run yet/)
})

test('a standup starts without the voices that are missing, but not without what the team did', async () => {
  const voices = heldAnswer<never>()
  bridge.renderTeamAudio = () => voices.answer
  // Fails the first call only and then falls back to the wrapped default, so the second press of
  // "Start" gets its activity.
  bridge.getTeamActivity = vi.fn(bridge.getTeamActivity!).mockRejectedValueOnce(new Error('Team not found.'))
  show()
  await button('Start').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Team not found.')
  await button('Start').click()
  const attendance = page.getByRole('dialog', { name: "Who's here today" })
  await expect.element(attendance).toBeVisible()
  // The voices fail only now, with the dialog already open. That shows that the dialog didn't wait
  // for them, and that a late failure still reaches it.
  voices.fail(new Error('The voice was withdrawn.'))
  await expect.element(attendance).toHaveTextContent('The voice was withdrawn.')
  // The second start has taken away the alert of the first one, and the missing voices are told
  // inside the dialog instead of as an alert.
  expect(page.getByRole('alert').query()).toBeNull()
  await userEvent.keyboard('{Escape}')
  await expect.element(button('Start')).toHaveFocus()
})

test('whoever was given no picture has the face that Jira knows', async () => {
  // Grace has both a picture of her own and one in Jira, while Ada has only the one in Jira. So
  // the test covers the fallback and also which of the two comes first.
  const grace = { ...detail.members[0]!, id: 'grace', displayName: 'Grace Hopper', jiraUserId: 'grace' }
  const asset = { ...times, id: 'own', teamId: 'core', memberId: 'grace', kind: 'avatar' as const }
  // The fragments '#own' and '#jira' leave the image data as it is but make the two addresses
  // differ, so the src alone tells where a face came from.
  bridge.getTeamAssetData = async () => ({
    asset: { ...asset, filePath: '', mimeType: 'image/gif' },
    dataUrl: `${face}#own`,
  })
  show({
    teamDetail: {
      ...detail,
      members: [...detail.members, grace],
      assets: [{ ...asset, filePath: '', mimeType: 'image/gif' }],
    },
    tickets: ['ada', 'grace'].map(id =>
      sampleTicket({ key: id, assignee: { id, displayName: id, avatarUrl: `${face}#jira` } }),
    ),
  })
  const faces = () =>
    [...document.querySelectorAll<HTMLImageElement>('.standup-team img')].map(({ src }) => src)
  await expect.poll(faces).toEqual([`${face}#jira`, `${face}#own`])
})

test('a service that is gone is no news while everything has been spoken already', async () => {
  const clip = { teamId: 'core', filePath: '', mimeType: 'audio/mpeg', voiceId: 'rachel', ...times }
  // Together with the name clip below, these three cues are all that this team of one member needs
  // spoken. The clips carry the team's default voice, 'rachel', and the name clip carries the
  // member's present display name, so none of them counts as outdated.
  const cues = ['standup_begins', 'up_next', 'standup_complete'].map(cueKey => ({
    ...clip,
    id: cueKey,
    kind: 'cue_audio' as const,
    cueKey,
  }))
  const name = {
    ...clip,
    id: 'name',
    kind: 'name_audio' as const,
    memberId: 'ada',
    sourceText: ada.displayName,
  }
  // The clips are in the answer of getTeam and not in the teamDetail prop, so the start has to go
  // by what it asks for afresh. Otherwise it would find no assets and call renderTeamAudio, which
  // fails.
  bridge.getTeam = async () => ({ ...detail, assets: [...cues, name] })
  bridge.getTeamAssetData = () => Promise.reject(new Error('lost'))
  show()
  await button('Start').click()
  const attendance = page.getByRole('dialog', { name: "Who's here today" })
  await expect.element(attendance).toBeVisible()
  await expect.element(attendance).not.toHaveTextContent('The voice was withdrawn.')
})

test('a brief is written only when none is stored, and a new one that fails closes the old', async () => {
  // The first question finds nothing stored and each later one finds the brief. So the first press
  // generates, the second one reads, and generateTeamBrief is called once over both.
  bridge.getTeamBrief = vi
    .fn(async (): Promise<TeamBrief | undefined> => brief)
    .mockResolvedValueOnce(undefined)
  show()
  await button('Brief').click()
  await expect.element(page.getByText('No member activity')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await button('Brief').click()
  await expect.element(page.getByText('No member activity')).toBeVisible()
  expect(bridge.generateTeamBrief).toHaveBeenCalledOnce()

  // Replaced only after the calls were counted, because the new function is no mock. The failure
  // then has to close the open dialog and leave its alert in the view behind it.
  bridge.generateTeamBrief = () => Promise.reject(new Error(''))
  await button('Regenerate').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Unable to generate the brief.')
  expect(page.getByRole('dialog').query()).toBeNull()
})

test('a brief that comes late leaves the meeting alone that was begun meanwhile', async () => {
  const late = heldAnswer<TeamBrief>()
  bridge.generateTeamBrief = () => late.answer
  show()
  await button('Brief').click()
  await button('Start').click()
  const attendance = page.getByRole('dialog', { name: "Who's here today" })
  await expect.element(attendance).toBeVisible()
  late.give(brief)
  // WorkButton sets aria-disabled only while it is busy, so once no tool has it, the brief has
  // arrived and been dealt with. Counting the dialogs before that would prove nothing.
  await expect.poll(() => document.querySelector('.standup-tools [aria-disabled]')).toBeNull()
  expect(page.getByRole('dialog').elements()).toHaveLength(1)
})

test('words that are missing after a meeting are told also when its team has gone out of sight', async () => {
  // Neither the screen nor the microphone can be captured, so nothing that the participant says
  // gets into the transcript.
  for (const method of ['getDisplayMedia', 'getUserMedia'] as const)
    vi.spyOn(navigator.mediaDevices, method).mockRejectedValue(new Error('No device.'))
  const told = heldAnswer<string>()
  Object.assign(bridge, {
    createStandupRun: async () => run,
    completeStandupRun: async () => run,
    synthesizeStandupNotes: async () => null,
    getTeamAssetData: () => Promise.reject(new Error('lost')),
    inWorkspace: () => bridge,
  })
  const recorded = { transcriptionEnabled: true, transcriptionProvider: 'deepgram' as const }
  // Kept aside because the replacement calls it. Reading bridge.getTeamActivity inside the new
  // function would make it call itself without end.
  const getTeamActivity = bridge.getTeamActivity!
  // Transcription is turned on only in this answer; the props and getTeam still have it off. The
  // meeting therefore has to take the team's settings from the activity that it was started with.
  bridge.getTeamActivity = async id => ({ ...(await getTeamActivity(id)), team: { ...team, ...recorded } })
  show({ onLoss: told.give })
  await button('Start').click()
  // Looked up inside the dialog, since the view behind it has a "Start" button too. The same goes
  // for "End standup" below.
  await page.getByRole('dialog', { name: "Who's here today" }).getByRole('button', { name: 'Start' }).click()
  await expect.element(page.getByText('Participant', { exact: true })).toBeVisible()
  await button('End standup').click()
  await page.getByRole('dialog', { name: 'End standup' }).getByRole('button', { name: 'End standup' }).click()
  // Takes the whole view away while the end of the meeting is still being worked on. onLoss must
  // be called all the same, and the held answer waits for that call.
  draw(null)
  expect(await told.answer).toMatch('The transcript is incomplete (Ada Lovelace).')
})

test('a standup that ends by itself is told as completed in the history that was opened meanwhile', async () => {
  const transcript = heldAnswer<void>()
  endingTranscripts.keep('run', transcript.answer)
  // These notes never settle, so the run has to be told as completed as soon as its transcript is
  // there, without waiting for the notes.
  endingNotes.keep('run', new Promise(() => {}))
  let runs: StandupRun[] = [run]
  bridge.listStandupRuns = async () => runs
  show()
  // The exact match sets this label apart from "In progress when last seen", which a run gets when
  // no work is kept for it.
  await expect.element(page.getByText('In progress', { exact: true })).toBeVisible()
  // The list is changed before the transcript is released, so that reading the history again at
  // that moment finds the completed run.
  runs = [{ ...run, completedAt: times.createdAt }]
  transcript.give()
  await expect.element(page.getByText('Completed', { exact: true })).toBeVisible()
})

test('a team whose members were refused is saved again, not made twice', async () => {
  const createTeam = vi.fn(async () => team)
  const updateTeam = vi.fn(async () => team)
  // Refuses the members once and then accepts them. The first "Save" thus creates the team and
  // fails halfway; the second has to update that same team, which gives one call each of
  // createTeam and updateTeam.
  const setTeamMembers = vi
    .fn(async () => detail.members)
    .mockRejectedValueOnce(new Error('The name is missing.'))
  Object.assign(bridge, { createTeam, updateTeam, setTeamMembers })
  show({ team: undefined, teamDetail: undefined })
  await button('Create team').click()
  // Typed without a click, so the name field must have the focus as soon as the dialog opens.
  await userEvent.keyboard('Core')
  await page.getByRole('combobox', { name: 'Add participant' }).click()
  await userEvent.keyboard('joan{Enter}')
  await button('Add').click()
  // The second member is picked, but "Add" isn't pressed for her.
  await page.getByRole('combobox', { name: 'Add participant' }).click()
  // A participant who is picked but not yet added still counts when the team is saved, and comes
  // last: Joan gets sortOrder 0 and Ada 1.
  await userEvent.keyboard('ada{Enter}')
  await button('Save').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The name is missing.')
  expect(onRefreshTeams).toHaveBeenCalledOnce()
  await button('Save').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect([createTeam.mock.calls.length, updateTeam.mock.calls.length]).toEqual([1, 1])
  const members = [
    { displayName: 'Joan Clarke', jiraUserId: 'joan', sortOrder: 0 },
    { displayName: 'Ada Lovelace', jiraUserId: 'ada', sortOrder: 1 },
  ]
  expect(setTeamMembers.mock.lastCall).toEqual([{ teamId: 'core', members }])
})

test("a team's changes never go to the team that another computer has switched to", async () => {
  const updateTeam = vi.fn(async () => team)
  Object.assign(bridge, { updateTeam, setTeamMembers: vi.fn(async () => []) })
  show()
  await button('Edit team').click()
  await page.getByRole('textbox', { name: 'Name', exact: true }).first().fill('Payments')
  const other = { ...team, id: 'other', jiraProjectId: 'ops' }
  // The switch comes in two steps, as it does while a team is loading: first the other team
  // without its details, then with them. The open dialog must hold on to 'core' through both.
  for (const teamDetail of [undefined, { ...detail, team: other, members: [] }])
    show({ team: other, activeJiraSpaceId: 'ops', teamDetail })
  await button('Save').click()
  // Compares the whole list of calls, so one further call, or one with the id 'other', would fail
  // it as well.
  await expect
    .poll(() => updateTeam.mock.calls)
    .toEqual([[{ id: 'core', patch: expect.objectContaining({ name: 'Payments' }) }]])
})

test("a team's changes outlast a look at another view, until they are given up", async () => {
  const name = page.getByRole('textbox', { name: 'Name', exact: true }).first()
  show()
  await button('Edit team').click()
  await name.fill('Payments')
  // A shortcut shows another view although the dialog is open.
  draw(null)
  show()
  await button('Edit team').click()
  await expect.element(name).toHaveValue('Payments')
  // With changes in the form, Escape doesn't close it at once but asks first. Only "Discard" gives
  // the draft up, after which the form starts from the stored name again.
  await userEvent.keyboard('{Escape}')
  await button('Discard').click()
  await button('Edit team').click()
  await expect.element(name).toHaveValue('Core')
})

const picture = new File(['picture'], 'ada.png', { type: 'image/png' })
const storedPicture: TeamAssetData = {
  asset: {
    ...times,
    id: 'new',
    teamId: 'core',
    memberId: 'ada',
    kind: 'avatar',
    filePath: '',
    mimeType: 'image/gif',
  },
  dataUrl: face,
}

// The upload is held open while its dialog is closed, a pronunciation is typed and another
// member's dialog is opened. The answer may then add the picture, but must neither reset the field
// nor close the dialog that is open by now.
test('a picture that is stored late takes nothing back that was typed meanwhile', async () => {
  const stored = heldAnswer<TeamAssetData>()
  bridge.uploadTeamMemberAvatar = () => stored.answer
  const joan = { ...detail.members[0]!, id: 'joan', displayName: 'Joan Clarke', jiraUserId: 'joan' }
  show({ teamDetail: { ...detail, members: [...detail.members, joan] } })
  await button('Edit team').click()
  await button('Edit avatar for Ada Lovelace').click()
  await page.getByLabelText('Upload or drop image').upload(picture)
  await expect.element(page.getByText('Uploading...')).toBeVisible()
  await button('Close avatar dialog').click()
  const pronunciation = page.getByRole('textbox', { name: 'Pronunciation of Ada Lovelace' })
  await pronunciation.fill('Aida')
  await button('Edit avatar for Joan Clarke').click()
  stored.give(storedPicture)
  // No member has a picture before, so the first image in the list shows that the late answer has
  // arrived. Only then do the next two checks mean anything.
  await expect.poll(() => document.querySelector('.team-member img')).toBeTruthy()
  await expect.element(page.getByRole('dialog', { name: 'Joan Clarke' })).toBeVisible()
  await expect.element(pronunciation).toHaveValue('Aida')
})

test('a picture that is stored late brings nothing back that was given up meanwhile', async () => {
  const stored = heldAnswer<TeamAssetData>()
  bridge.uploadTeamMemberAvatar = () => stored.answer
  const pronunciation = page.getByRole('textbox', { name: 'Pronunciation of Ada Lovelace' })
  show()
  await button('Edit team').click()
  await pronunciation.fill('Aida')
  await button('Edit avatar for Ada Lovelace').click()
  await page.getByLabelText('Upload or drop image').upload(picture)
  await button('Close avatar dialog').click()
  // Gives the draft up while the upload is still under way. The late picture belongs to that draft
  // and must not revive it together with the typed "Aida".
  await button('Cancel').click()
  stored.give(storedPicture)
  // The late answer leaves no trace on the screen that could be waited for, so the test lets
  // pending work finish before it opens the form again.
  await settled()
  await button('Edit team').click()
  await expect.element(pronunciation).toHaveValue('')
})

test("a model whose service can't be asked is still the chosen one", async () => {
  // The list of models for this provider fails, so 'nova-3' can't be found in it. The field then
  // says that a model was chosen earlier instead of looking empty.
  const chosen = { transcriptionProvider: 'deepgram' as const, transcriptionModel: 'nova-3' }
  show({
    connections: [connectionOf('deepgram')],
    teamDetail: { ...detail, team: { ...team, ...chosen, transcriptionEnabled: true } },
  })
  await button('Edit team').click()
  await expect
    .element(page.getByRole('combobox', { name: 'Model', exact: true }))
    .toHaveTextContent('Chosen earlier')
})

test('what is emptied in a team is empty when it is saved', async () => {
  const updateTeam = vi.fn(async () => team)
  Object.assign(bridge, { updateTeam, setTeamMembers: vi.fn(async () => []) })
  const connections = ['deepgram', 'openrouter'].map(id => connectionOf(id))
  show({
    connections,
    teamDetail: {
      ...detail,
      team: { ...team, transcriptionEnabled: true, transcriptionProvider: 'openrouter' },
    },
  })
  await button('Edit team').click()
  await page.getByRole('combobox', { name: 'Provider' }).click()
  // A model belongs to its provider, so changing from OpenRouter to Deepgram drops 'whisper'. The
  // patch has to say null for it and for the voice, because a field that is left out wouldn't
  // clear what is stored; the untouched 48 hours go along unchanged.
  await page.getByRole('option', { name: 'Deepgram' }).click()
  await page.getByRole('combobox', { name: 'Default voice' }).click()
  await page.getByRole('option', { name: 'None' }).click()
  await button('Remove member').click()
  await button('Save').click()
  await expect
    .poll(() => updateTeam.mock.lastCall)
    .toEqual([
      {
        id: 'core',
        patch: expect.objectContaining({
          transcriptionProvider: 'deepgram',
          transcriptionModel: null,
          defaultVoiceId: null,
          activityWindowHours: 48,
        }),
      },
    ])
  // Removing the last member still sends a list, an empty one. Without that call the old member
  // would stay in the team.
  expect(bridge.setTeamMembers).toHaveBeenCalledWith({ teamId: 'core', members: [] })
})

test.each([
  { opened: /^Replay/, method: 'listTranscriptsForRun', nothing: 'No transcript was recorded' },
  { opened: /^Notes/, method: 'getStandupNotes', nothing: 'No notes yet' },
])('$method that fails says why, not $nothing', async ({ opened, method, nothing }) => {
  Object.assign(bridge, {
    // The id isn't 'run', because a test above keeps notes under that id which never settle, and
    // the view would go by those instead of asking the bridge.
    listStandupRuns: async () => [{ ...run, id: 'past' }],
    [method]: () => Promise.reject(new Error('The disk is full.')),
  })
  show()
  await button(opened).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.')
  expect(page.getByText(nothing).query()).toBeNull()
})

test('a replay tells what was said in the order in which it was said', async () => {
  // All three share the same createdAt, 09:30, so sorting by that alone would leave them as they
  // came: Notes, Second, First. The expected order needs startedAt, 09:00 before 09:05, with the
  // entry that has none at the end.
  const said = (id: string, startedAt: string | undefined, kind = 'participant' as const) => ({
    id,
    standupRunId: 'run',
    kind,
    displayName: id,
    text: `${id} spoke.`,
    startedAt,
    createdAt: '2026-03-02T09:30:00.000Z',
  })
  bridge.listTranscriptsForRun = async () => [
    said('Notes', undefined),
    said('Second', '2026-03-02T09:05:00.000Z'),
    said('First', '2026-03-02T09:00:00.000Z'),
  ]
  show()
  await button(/^Replay/).click()
  await expect.element(page.getByText('No audio was captured — showing the transcript text.')).toBeVisible()
  expect([...document.querySelectorAll('article strong')].map(name => name.textContent)).toEqual([
    'First',
    'Second',
    'Notes',
  ])
})

test('a replay that is opened while the transcript is being written shows it when it is there', async () => {
  const transcript = heldAnswer<void>()
  endingTranscripts.keep('run', transcript.answer)
  endingNotes.keep('run', transcript.answer)
  const said = { id: 'ada', standupRunId: 'run', kind: 'participant' as const, text: 'All is paid.' }
  // Empty at first and filled from the second call on, so the text can only appear if the replay
  // asks again once the transcript is done.
  bridge.listTranscriptsForRun = vi
    .fn(async () => [{ ...said, createdAt: times.createdAt }])
    .mockResolvedValueOnce([])
  show()
  await button(/^Replay/).click()
  await expect.element(page.getByText('The transcript is still being written.')).toBeVisible()
  // While the transcript is being written, an empty list means "not yet" and must not be told as
  // "none".
  expect(page.getByText('No transcript was recorded').query()).toBeNull()
  transcript.give()
  await expect.element(page.getByText('All is paid.')).toBeVisible()
})

test('notes that are asked for while the transcript is being written come when they are there', async () => {
  // Two separate holds, so that each stage can be seen by itself: first the transcript is being
  // written, then the notes, and then they are there.
  const [transcript, notes] = [heldAnswer<void>(), heldAnswer<void>()]
  endingTranscripts.keep('run', transcript.answer)
  endingNotes.keep('run', notes.answer)
  bridge.getStandupNotes = vi.fn(async () => ({
    id: 'notes',
    standupRunId: 'run',
    kind: 'summary' as const,
    text: 'We ship on Friday.',
    createdAt: times.createdAt,
  }))
  show()
  await expect.element(page.getByText('In progress', { exact: true })).toBeVisible()
  await button(/^Notes/).click()
  await expect.element(page.getByText('The transcript is still being written.')).toBeVisible()
  transcript.give()
  await expect.element(page.getByText('Generating notes…')).toBeVisible()
  // The bridge isn't asked before the kept notes are done, since until then it could only answer
  // with notes that are missing or old.
  expect(bridge.getStandupNotes).not.toHaveBeenCalled()
  notes.give()
  await expect.element(page.getByText('We ship on Friday.')).toBeVisible()
})

test('names are spoken by the voice that is saved, so another one is saved first', async () => {
  bridge.listElevenLabsVoices = async () => [{ id: 'alba', name: 'Alba' }]
  bridge.renderTeamMemberAudio = vi.fn()
  show()
  await button('Edit team').click()
  await page.getByRole('combobox', { name: 'Default voice' }).click()
  await page.getByRole('option', { name: 'Alba' }).click()
  // The chosen voice, 'alba', isn't saved yet, and names would still be spoken by 'rachel'. Both
  // the button for one member and the one for all have to refuse, and neither may reach the
  // bridge.
  for (const name of ['Generate name audio', 'Generate all']) {
    await button(name).click()
    await expect
      .element(page.getByRole('alert'))
      .toHaveTextContent('Save the team before generating member audio.')
    await page.getByRole('textbox', { name: 'Name', exact: true }).first().fill('Core')
  }
  expect(bridge.renderTeamMemberAudio).not.toHaveBeenCalled()
})

test('notes that are being written are waited for, not asked for twice, when they are opened again', async () => {
  const written = heldAnswer<null>()
  // Asked for notes while the first ones are being written, the back end answers when they are there.
  bridge.getStandupNotes = vi.fn(() => written.answer).mockResolvedValueOnce(null)
  bridge.synthesizeStandupNotes = () => written.answer
  show()
  await button(/^Notes/).click()
  await button('Generate').click()
  await button('Close notes').click()
  await button(/^Notes/).click()
  await expect.element(page.getByText('Generating notes…')).toBeVisible()
  written.give(null)
  await expect.element(page.getByText('No notes yet')).toBeVisible()
})

test('notes that nothing can be written from say so', async () => {
  // Null from synthesizeStandupNotes is an answer and not a failure: there was nothing to write
  // from. The dialog has to say so, or pressing "Generate" would seem to do nothing.
  bridge.getStandupNotes = bridge.synthesizeStandupNotes = async () => null
  show()
  // The run has no end, and no meeting is under way that could still end it.
  await expect.element(page.getByText('In progress when last seen')).toBeVisible()
  await button(/^Notes/).click()
  await button('Generate').click()
  await expect.element(page.getByText('there is nothing to write notes from')).toBeVisible()
})

test('notes that fail to be written anew leave the old ones to read', async () => {
  bridge.getStandupNotes = async () => ({
    id: 'notes',
    standupRunId: 'run',
    kind: 'summary',
    text: 'We ship on Friday.',
    createdAt: times.createdAt,
  })
  // Only the new attempt fails. Its alert has to stand beside the old notes, which are still the
  // ones stored.
  bridge.synthesizeStandupNotes = () => Promise.reject(new Error('Choose a model.'))
  show()
  await button(/^Notes/).click()
  await button('Regenerate').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Choose a model.')
  await expect.element(page.getByText('We ship on Friday.')).toBeVisible()
})
