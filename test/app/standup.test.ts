/*
 * Holds whole standups in the launched app, with tones in place of spoken words, and compares the
 * notes with what was played. beginStandup starts the servers and the app, makes a team and brings
 * the meeting to its stage. From there a test waits for a turn, plays the tone of a word and moves
 * on with the arrow key. The first test is an undisturbed meeting; the second takes away the
 * microphone, the gateway and the sound server in the middle of one. Both run only where a sound
 * server is available.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { noteStandup } from '../demo/answers/noteStandup'
import { connectWorkspace } from '../demo/connectWorkspace'
import { makeUpTalk } from '../gateway/habits'
import { startGateway } from '../gateway/startGateway'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { hasSoundServer, startSoundServer } from '../sound/startSoundServer'
import { toneOf, type Word } from '../speech/tones'
import { launchApp } from '../support/launchApp'

/**
 * Each speaker has a word of their own, so a word written under the wrong name breaks the expected
 * text.
 */
const SAID = [
  ['Ada', 'fixed'],
  ['Bo', 'tested'],
  ['Cy', 'reviewed'],
  ['Di', 'refunds'],
  ['Eli', 'blocked'],
] as const

test.runIf(hasSoundServer)(
  'a standup of five is held by keyboard alone, and its notes say what the machine played',
  async () => {
    const { page, sound } = await beginStandup(SAID.map(([name]) => name))
    await pressPaletteKeys(page)
    for (const [name, word] of [...SAID, ['Parking lot', 'done']] as const) {
      await awaitTurn(page, name)
      await sound.play({ frequency: toneOf(word), seconds: 1 })
      // The page hears a tone a little later than it is played.
      await wait(1000)
      // The parking lot is the last stop. Nobody follows it, so the meeting is ended with its
      // button instead.
      if (word !== 'done') await page.keyboard.press('ArrowRight')
    }
    await pressButton(page, 'End')
    await pressButton(page, 'Notes')
    await page.locator('[role="dialog"] ::-p-text(Discussion)').wait()
    const notes = await page.$eval('[role="dialog"]', dialog => dialog.textContent)
    // On a busy machine a tone has gaps, and counts as a word said again.
    const written = [...SAID, ['Discussion', 'done']].map(([name, word]) => `${name}(${word} ?)+`)
    // For Ada the pattern is "Ada(fixed ?)+", which takes "Adafixed" as well as "Adafixed fixed".
    // The parts are joined without a gap because textContent runs neighbouring elements together,
    // and so the order of speakers is checked too.
    expect(notes).toMatch(new RegExp(written.join('')))
  },
)

test.runIf(hasSoundServer)(
  'a meeting in which everything goes wrong ends with every word under its speaker, and none that nobody said',
  { timeout: 120_000 },
  async () => {
    const { page, sound, gateway } = await beginStandup(['Ada', 'Bo', 'Cy'])
    // Nobody says this sentence in the meeting, and the pattern at the end leaves no room for it
    // between the speakers.
    gateway.scripts.push(makeUpTalk('Migrate the database on Friday.'))
    const say = async (word: Word, into?: 'room') => {
      await sound.play({ frequency: toneOf(word), seconds: 1, into })
      await wait(1000)
    }
    await awaitTurn(page, 'Ada')
    await say('fixed', 'room')
    // With the microphone out, the next word is played without 'room', as the computer's own
    // sound, and still has to end up under Ada.
    await sound.unplugMicrophone()
    await say('refunds')
    await sound.plugInMicrophone()
    // From here on requests whose body mentions input_audio break, while others still get through.
    // The returned function ends this.
    const recover = gateway.on(({ body }) => JSON.stringify(body).includes('input_audio'), 'break')
    await page.keyboard.press('ArrowRight')
    await awaitTurn(page, 'Bo')
    // Bo's turn passes in silence, and the notes have to say that nothing was captured.
    await wait(1000)
    await page.keyboard.press('ArrowRight')
    await awaitTurn(page, 'Cy')
    await sound.restart()
    // The computer is heard again a moment later.
    await wait(4000)
    await say('tested')
    await say('reviewed', 'room')
    await page.keyboard.press('ArrowRight')
    await awaitTurn(page, 'Parking lot')
    await say('done')
    await pressButton(page, 'End')
    // This message shows that a try has already failed, so some words are still unwritten when the
    // notes are opened.
    await page.locator("::-p-text(OpenRouter can't be reached)").wait()
    // The gateway recovers only after the first try for the missing words.
    setTimeout(recover, 15_000)
    await pressButton(page, 'Notes')
    await page.locator('[role="dialog"] ::-p-text(Discussion)').wait()
    const notes = await page.$eval('[role="dialog"]', dialog => dialog.textContent)
    expect(notes).toMatch(
      /Ada(fixed ?)+(refunds ?)+BoNo update captured\.?Cy(tested ?)+(reviewed ?)+Discussion(done ?)+/,
    )
  },
)

/** Begins a standup with a gateway that writes down what it is sent, on a machine that has a sound of its own. */
async function beginStandup(names: string[]) {
  // Each stop is registered as soon as its server runs, so if a later start fails, the earlier
  // servers are still stopped.
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const gitlab = await startGitLabSite()
  onTestFinished(() => gitlab.stop())
  const gateway = await startGateway({ scripts: [noteStandup] })
  onTestFinished(() => gateway.stop())
  const sound = await startSoundServer()
  onTestFinished(() => sound.stop())
  const { page, stop } = await launchApp({ env: { ...sound.env, QUARTZMILL_GATEWAY_URL: gateway.url } })
  onTestFinished(stop)
  await connectWorkspace(page, site, gitlab, gateway)
  await gather(page, names)

  await pressButton(page, 'Standup')
  await pressButton(page, 'Start')
  await page.locator("::-p-text(Who's here today)").wait()
  // Enter accepts the people as they are offered, so everyone in the team gets a turn.
  await page.keyboard.press('Enter')
  await page.locator('.standup-stage').wait()
  return { page, sound, gateway }
}

/**
 * Stores the settings, the team and its members through the bridge instead of the forms. A
 * member's place in names becomes the sortOrder, and the tests count on the turns coming in that
 * order. The reload makes the page read what was stored behind its back.
 */
async function gather(page: Page, names: string[]): Promise<void> {
  await page.evaluate(async names => {
    const { quartzMill } = window
    await quartzMill.setAgentSettings({ selectedModelId: 'demo/steady' })
    const [project] = await quartzMill.listJiraProjects()
    const { id: teamId } = await quartzMill.createTeam({
      name: 'Payments',
      jiraProjectId: project!.id,
      audioEnabled: false,
      transcriptionEnabled: true,
      transcriptionProvider: 'openrouter',
      transcriptionModel: 'demo/listener',
    })
    const members = names.map((displayName, sortOrder) => ({ displayName, sortOrder }))
    await quartzMill.setTeamMembers({ teamId, members })
  }, names)
  await page.reload()
}

/**
 * The heading shows that the turn has passed to this name and that the intro is over; "Listening"
 * shows that sound is being taken in. A tone played before both could be lost or be written under
 * the previous speaker.
 */
async function awaitTurn(page: Page, name: string): Promise<void> {
  await page.locator(`[data-phase]:not([data-phase="intro"]) h2 ::-p-text(${name})`).wait()
  await page.locator('.standup-stage ::-p-text(Listening)').wait()
}

/** Presses the keys of the palette. They do nothing over a meeting, since what is chosen there would end it. */
async function pressPaletteKeys({ keyboard }: Page): Promise<void> {
  await keyboard.down('Control')
  await keyboard.press('k')
  await keyboard.up('Control')
}

/** Presses a button as somebody without a mouse does. */
async function pressButton(page: Page, name: string): Promise<void> {
  await page.locator(`button ::-p-text(${name})`).wait()
  // Focus can be anywhere at the start, so Tab is pressed until the focused element's whole text
  // is the name. The wait above is content with a part of the text, but here "End" must not be
  // taken for a longer label that contains it. After 100 steps the button counts as out of reach.
  for (let tabs = 0; tabs < 100; tabs += 1) {
    await page.keyboard.press('Tab')
    if ((await page.evaluate(() => document.activeElement?.textContent?.trim())) !== name) continue
    return page.keyboard.press('Enter')
  }
  throw new Error(`The Tab key never reached "${name}".`)
}
