/*
 * Runs whole meetings in a real browser against a fake bridge and fake audio. open installs the
 * bridge and draws the runner, begin leads to the first turn, and the tests then press keys, click
 * buttons or end clips by hand. Playback never advances by itself: play merely records a clip, and
 * endClip tells the page that it is over. What happened is read from the page, from the list of
 * spoken clips and from the names of the bridge methods that were called.
 */
import '../../foundation/look/index.css'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { StandupRun } from '../../../shared/standups/standupRuns'
import { installArrowKeys } from '../../foundation/layers/installArrowKeys'
import { draw } from '../../foundation/testing/draw'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { readUnsaved } from '../../foundation/unsaved'
import { sampleActivity, standupBridge } from '../../gallery/sampleStandup'
import { StandupRunner } from './StandupRunner'

const { team, members } = sampleActivity
/**
 * Most tests use this team, so that no transcription starts unless a test passes the plain sample
 * activity.
 */
const silent = { ...team, transcriptionEnabled: false }

/** The ids of the clips that were played. */
const spoken: string[] = []
/** The clip that is playing. */
let speaking: HTMLMediaElement | undefined
/**
 * Does nothing if no clip is playing, so a test has to wait until the clip shows up in spoken
 * before it calls this.
 */
const endClip = () => speaking?.dispatchEvent(new Event('ended'))

beforeEach(() => {
  // The array is emptied in place because the mocks and the tests share this one constant.
  spoken.length = 0
  speaking = undefined
  // A plain function is needed here, as an arrow function wouldn't receive the media element as
  // its this.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    // The clip's id is read back from the fragment that the fake getTeamAssetData appends to the
    // data URL. It is decoded because names may hold characters that a URL escapes.
    spoken.push(decodeURIComponent(this.src.split('#')[1]!))
    speaking = this
  })
  vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    // A late pause of an earlier clip must not clear the clip that has started since.
    if (speaking === this) speaking = undefined
  })
})

/**
 * The fragment after the # leaves the data as it is, but makes each clip recognisable when it is
 * played.
 */
const clips: Partial<QuartzMillBridge> = {
  async getTeamAssetData(id) {
    const { asset, dataUrl } = await standupBridge.getTeamAssetData!(id)
    return { asset, dataUrl: `${dataUrl}#${id}` }
  },
}

/**
 * Later spreads win, so a test's answers replace the fake clips, which replace the sample bridge.
 * The default activity has transcription turned off.
 */
function open(answers: Partial<QuartzMillBridge> = {}, activity = { ...sampleActivity, team: silent }) {
  const asked: string[] = []
  const bridge = { ...standupBridge, ...clips, ...answers }
  // Each method is wrapped so that its name is noted before it answers. A call that fails or never
  // settles therefore counts as asked too.
  const logged = Object.entries(bridge).map(([name, answer]) => [
    name,
    (...inputs: never[]) => {
      asked.push(name)
      return (answer as (...inputs: never[]) => unknown)(...inputs)
    },
  ])
  // Without configurable, the next test couldn't define the property again.
  Object.defineProperty(window, 'quartzMill', { configurable: true, value: Object.fromEntries(logged) })
  const onEnd = vi.fn()
  const onPresentationActiveChange = vi.fn()
  const props = { activity, onEnd, onPresentationActiveChange, renderCommit: () => null }
  draw(<StandupRunner {...props} />)
  return { asked, onEnd, onPresentationActiveChange }
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector)
/**
 * Matches the trimmed text or the aria-label. Despite the assertion at its end it gives undefined
 * when no button fits, which one test uses to show that a button is absent.
 */
const buttonOf = (name: string) =>
  [...document.querySelectorAll('button')].find(
    button => button.textContent?.trim() === name || button.getAttribute('aria-label') === name,
  )!
/**
 * Gives the phase and the scene's heading, such as "intro: " followed by a name. The opening's
 * title is an h1, which the selector doesn't match, so that phase reads "opening: " with nothing
 * after it.
 */
const stage = () => {
  const phase = find('.standup-stage')?.dataset.phase
  return [phase, find('.standup-stage__scene :is(h2, [role="heading"])')?.textContent].join(': ')
}
/**
 * The child combinator limits this to the stage's own announcement and passes over any status
 * deeper inside.
 */
const told = () => find('.standup-stage > [role="status"]')?.textContent
const shows = (expected: string) => expect.poll(stage).toBe(expected)
const press = (key: string) => userEvent.keyboard(`{${key}}`)
const [ines, tomasz, priya] = members.map(({ member }) => member.displayName)

/** Starts the meeting and goes on to the first participant's turn. */
async function begin() {
  // Each clip has to be awaited before it is ended, because the next one starts only after that
  // event. The first participant is called by name alone, without the up_next clip that later ones
  // get.
  buttonOf('Start').click()
  await expect.poll(() => spoken).toEqual(['standup_begins'])
  endClip()
  await expect.poll(() => spoken.at(-1)).toBe(ines)
  endClip()
  await shows(`participant: ${ines}`)
}

test('a meeting calls everyone by name and ends with its last word', async () => {
  const { asked, onEnd, onPresentationActiveChange } = open()
  // Everyody is present at first, so clicking the labels from the third member on leaves two
  // participants.
  for (const { displayName } of members.slice(2).map(({ member }) => member))
    [...document.querySelectorAll('label')].find(label => label.textContent?.includes(displayName))!.click()
  await begin()
  expect(spoken).toEqual(['standup_begins', ines])
  // The single call shows that moving between steps doesn't report the presentation again.
  expect(onPresentationActiveChange.mock.calls).toEqual([[true]])
  expect(told()).toBe(ines)

  await press('Enter')
  await shows(`intro: ${tomasz}`)
  expect(told()).toBe(`Up next: ${tomasz}, 2 of 2`)
  expect(spoken.at(-1)).toBe('up_next')
  endClip()
  await expect.poll(() => spoken.at(-1)).toBe(tomasz)
  endClip()
  await shows(`participant: ${tomasz}`)
  // After the last participant comes the parking lot, so the button no longer says Next.
  expect(buttonOf('Next')).toBeUndefined()
  await press('ArrowRight')
  await shows('parking_lot: Parking lot')
  expect(told()).toBe('Parking lot')
  expect(find('.standup-floor')?.textContent).not.toContain('transcribed')
  // Going forward from the parking lot must not end the meeting, so this key press leaves the
  // stage as it was.
  await press('Enter')
  await shows('parking_lot: Parking lot')
  await press('ArrowLeft')
  await shows(`participant: ${tomasz}`)
  await press('ArrowRight')

  buttonOf('End').click()
  await expect.poll(() => onEnd.mock.calls.length).toBe(1)
  expect(spoken.at(-1)).toBe('standup_complete')
  expect(asked).toContain('completeStandupRun')
  expect(asked).not.toContain('synthesizeStandupNotes')
})

test('what nobody speaks is short, but whole from its first frame', async () => {
  const seen = new Map<string, Set<string>>()
  const shown = ['.standup-stage__step', '.standup-opening__title', '.standup-intro__words']
  const look = () => {
    // The loop stops at the first participant's turn, because only the opening and the intro are
    // under test.
    if (find('.standup-person')) return
    for (const element of document.querySelectorAll(shown.join())) {
      const opacities = seen.get(element.className) ?? new Set()
      seen.set(element.className, opacities.add(getComputedStyle(element).opacity))
    }
    requestAnimationFrame(look)
  }
  // A busy machine may draw no frame while one of the elements is shown, so each change of the page is looked at.
  const changes = new MutationObserver(look)
  // Each change starts a look at once, and that look repeats on every frame until the turn begins.
  changes.observe(document.body, { childList: true, subtree: true })
  open({}, { ...sampleActivity, team: { ...silent, audioEnabled: false } })
  buttonOf('Start').click()
  await shows(`participant: ${ines}`)
  changes.disconnect()
  // There is one set for each of the three classes. An opacity below 1 in any frame would add a
  // second value, and an element that never appeared would leave its set out.
  expect([...seen.values()].map(opacities => [...opacities])).toEqual([['1'], ['1'], ['1']])
})

test('the words of a name that is introduced stay whole on a zoomed page', async () => {
  const { innerWidth, innerHeight } = window
  await page.viewport(720, 460)
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
  open()
  buttonOf('Start').click()
  await expect.poll(() => spoken).toEqual(['standup_begins'])
  endClip()
  await shows(`intro: ${ines}`)
  // With wrapping inside words allowed, a name that is too wide would break instead of
  // overflowing, and the widths below would show nothing.
  find('.standup-intro__name')!.style.overflowWrap = 'normal'
  const words = find('.standup-intro__words')!
  expect(words.scrollWidth).toBeLessThanOrEqual(words.clientWidth)
})

test('whoever answers to their name is heard before their stage is there', async () => {
  // An audio destination supplies a real stream, so no device or permission is needed.
  const { stream } = new AudioContext().createMediaStreamDestination()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockRejectedValue(new DOMException('', 'NotFoundError'))
  const heardFrom: string[] = []
  const startTranscription = async () => {
    // Notes what the stage shows at the moment when transcription starts, which is what the test
    // compares.
    heardFrom.push(stage())
    return 'session'
  }
  open({ startTranscription, inWorkspace: () => window.quartzMill }, sampleActivity)
  await begin()
  await press('ArrowRight')
  await shows(`intro: ${tomasz}`)
  find('.standup-intro')!.click()
  // The first participant's name was played to its end, so listening began during the intro. The
  // second was called up by a click before that, so it began with the turn.
  await expect.poll(() => heardFrom).toEqual([`intro: ${ines}`, `participant: ${tomasz}`])
})

test('moving on fast leaves one voice and one stage', async () => {
  open()
  await begin()
  // From the first turn, three steps forward pass the second and third intro to the fourth, and
  // one step back returns to the third. Each of the four starts its own up_next clip.
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowLeft']) await press(key)
  await shows(`intro: ${priya}`)
  expect(spoken.slice(2)).toEqual(Array(4).fill('up_next'))
  endClip()
  await expect.poll(() => spoken.at(-1)).toBe(priya)
  // This is longer than the pauses after the clips of the participants who were passed over.
  await new Promise(resolve => setTimeout(resolve, 700))
  expect(stage()).toBe(`intro: ${priya}`)
  find('.standup-intro')!.click()
  await shows(`participant: ${priya}`)
  // Skipping the intro has to stop the name that is still being played.
  expect(speaking).toBeUndefined()
})

test('a clip that never ends holds nobody up', async () => {
  const tooLong = new AbortController()
  // Only the first timeout is replaced, so the test can let the opening clip's time run out
  // without waiting.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(tooLong.signal)
  open()
  buttonOf('Start').click()
  await expect.poll(() => spoken).toEqual(['standup_begins'])
  tooLong.abort()
  await shows(`intro: ${ines}`)
})

test('keys lead through the meeting only while nothing lies above it', async () => {
  // The listener outlasts the drawn page, so the test removes it at its end to keep it out of
  // later tests.
  const removeArrowKeys = installArrowKeys()
  open()
  await begin()
  const card = find('.standup-ticket')!
  card.focus()
  await press('Enter')
  expect(find('.qm-dialog')?.textContent).toContain(members[0]!.tickets[0]!.title)
  // With the ticket's dialog open, the arrow must not move the meeting. Escape then closes just
  // the dialog and gives the focus back to the card.
  await press('ArrowRight')
  await press('Escape')
  expect(stage()).toBe(`participant: ${ines}`)
  expect(document.activeElement).toBe(card)
  await press('ArrowRight')
  await shows(`intro: ${tomasz}`)
  // The focus goes to the scene, so that the other keys scroll it.
  expect(document.activeElement).toBe(find('.standup-stage__scene'))

  await press('ArrowLeft')
  await shows(`intro: ${ines}`)
  find('.standup-intro')!.click()
  await shows(`participant: ${ines}`)
  // A clicked ticket doesn't keep the focus, so Enter goes on with the meeting.
  await userEvent.click(find('.standup-ticket')!)
  await press('Escape')
  await press('Enter')
  await shows(`intro: ${tomasz}`)

  // The question about ending blocks the keys in the same way, and Escape answers it with no.
  await userEvent.click(buttonOf('End standup'))
  await press('ArrowRight')
  await press('Escape')
  expect(stage()).toBe(`intro: ${tomasz}`)
  removeArrowKeys()
})

test('a lost clip gives way to an older one, and nothing else is fetched', async () => {
  const clipOf = (id: string, sourceText: string) => ({
    id,
    teamId: team.id,
    kind: 'name_audio' as const,
    memberId: members[0]!.member.id,
    sourceText,
    filePath: '',
    mimeType: 'audio/mpeg',
    createdAt: '',
  })
  // Clips are tried from the end of the list. The nickname's text doesn't match the display name,
  // so "lost" comes first, its failure leads to "old", and "oldest" is never needed. No cue clip
  // is listed, so the name is the first thing heard.
  const assets = [
    clipOf('oldest', ines!),
    clipOf('old', ines!),
    clipOf('lost', ines!),
    clipOf('nickname', 'Nessie'),
  ]
  const fetched: string[] = []
  open({
    getTeam: async () => ({ team: silent, members: members.map(({ member }) => member), assets }),
    getTeamAssetData: async id => {
      fetched.push(id)
      if (id === 'lost') throw new Error('ENOENT')
      return clips.getTeamAssetData!(id)
    },
  })
  buttonOf('Start').click()
  await expect.poll(() => spoken).toEqual(['old'])
  expect(fetched).toEqual(['lost', 'old'])
})

test('a meeting that leaves no record says so and listens to nobody, and one that nobody starts leaves none', async () => {
  const { stream } = new AudioContext().createMediaStreamDestination()
  const [microphone] = stream.getTracks()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockRejectedValue(new DOMException('', 'NotFoundError'))
  // The run stays pending until the test fails it, so the meeting is already under way when the
  // failure arrives.
  const run = heldAnswer<never>()
  const { asked, onEnd } = open({ createStandupRun: () => run.answer }, sampleActivity)
  // Closing calls onEnd, but here that is a mock which leaves the runner drawn, so the same dialog
  // can still start a meeting below. That is why onEnd reaches two calls in the end.
  buttonOf('Close').click()
  expect(onEnd).toHaveBeenCalledOnce()
  expect(asked).not.toContain('createStandupRun')

  await begin()
  expect(microphone!.readyState).toBe('live')
  run.fail(new Error('Team not found.'))
  await expect.poll(() => find('.standup-stage [role="alert"]')?.textContent).toContain('could not be saved')
  await expect.poll(() => microphone!.readyState).toBe('ended')
  buttonOf('End standup').click()
  await expect.poll(() => find('.qm-dialog')?.textContent).toContain('End standup now?')
  ;[...document.querySelectorAll<HTMLElement>('.qm-dialog button')].at(-1)!.click()
  await expect.poll(() => onEnd.mock.calls.length).toBe(2)
  expect(asked).not.toContain('completeStandupRun')
  expect(spoken).not.toContain('standup_complete')
})

test('a meeting that takes long to end can be left, and ends by itself; until then it is unsaved', async () => {
  // The meeting can't complete a run without its id, so holding the answer back keeps it in the
  // finishing phase.
  const run = heldAnswer<StandupRun>()
  const { asked, onEnd } = open({ createStandupRun: () => run.answer })
  await begin()
  buttonOf('End standup').click()
  await expect.poll(() => find('.qm-dialog')?.textContent).toContain('End standup now?')
  ;[...document.querySelectorAll<HTMLElement>('.qm-dialog button')].at(-1)!.click()
  await expect.poll(() => find('.standup-finishing')).not.toBeNull()
  buttonOf('Continue in the background').click()
  expect(onEnd).toHaveBeenCalledOnce()
  // The runner is taken off the page, yet the ending goes on and stays listed as unsaved until the
  // run has been completed.
  draw(null)
  expect([...readUnsaved().values()]).toEqual([{ name: 'a standup' }])
  run.give({ id: 'run' } as StandupRun)
  await expect.poll(() => onEnd.mock.calls.length).toBe(2)
  expect(asked).toContain('completeStandupRun')
  await expect.poll(() => readUnsaved().size).toBe(0)
})

test('another stretch of time changes the lists, and a meeting that it leaves without people can be ended', async () => {
  const [first, ...others] = members
  const found = [[{ ...first!, tickets: [] }, ...others], []]
  // The rejection applies to the first call alone and takes nothing from found. The second call
  // then returns the first member without tickets, and the third returns no members.
  const getTeamActivity = vi
    .fn(async () => ({ ...sampleActivity, members: found.shift()! }))
    .mockRejectedValueOnce(new Error('The disk is full.'))
  const { onEnd } = open({ getTeamActivity })
  const choose = async (hours: string) => {
    await userEvent.click(find('[aria-label="Window"]')!)
    const options = [...document.querySelectorAll('[role="option"]')]
    await userEvent.click(options.find(({ textContent }) => textContent === hours)!)
  }
  const shownHours = () => find('[aria-label="Window"]')?.textContent
  await begin()
  const before = shownHours()
  await choose('7d')
  // The request has failed, so the activity is still that of the earlier hours.
  await expect.poll(shownHours).toBe(before)
  await choose('7d')
  await expect.poll(() => find('.standup-ticket')).toBeNull()
  // Seven days are asked for as 7 * 24 = 168 hours.
  expect(getTeamActivity).toHaveBeenCalledWith(team.id, 168)
  expect(stage()).toBe(`participant: ${ines}`)

  await choose('24h')
  await expect.poll(() => find('.standup-stage')?.textContent).toContain('No attendees selected')
  buttonOf('End standup').click()
  await expect.poll(() => find('.qm-dialog')).not.toBeNull()
  ;[...document.querySelectorAll<HTMLElement>('.qm-dialog button')].at(-1)!.click()
  await expect.poll(() => onEnd.mock.calls.length).toBe(1)
})
