/*
 * Tests the transcript panel and its text in a real layout, which is why the style sheets are
 * loaded: scroll positions and heights are measured. The tests draw again with changed props and
 * check what moved, which nodes changed and which element stayed.
 */
import '../../foundation/look/index.css'
import './standupStage.css'
import { expect, test } from 'vitest'
import { draw } from '../../foundation/testing/draw'
import { sampleTranscript } from '../../gallery/sampleStandup'
import { TranscriptText } from '../TranscriptText'
import { ONLY_MICROPHONE, StandupTranscriptPanel } from './StandupTranscriptPanel'

const state = { status: 'active', isCapturing: true, hasMic: true, hasSystemSound: true } as const
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!

/**
 * Gives the chosen speaker `words` words and everyone else 400, so the speaker's segment can grow
 * while the text around it keeps its length.
 */
function show(speaker: number, words: number) {
  const segments = sampleTranscript.map((segment, index) => ({
    ...segment,
    takes: [
      Array(index === speaker ? words : 400)
        .fill('word')
        .join(' '),
    ],
  }))
  draw(
    <section className="standup-stage">
      <StandupTranscriptPanel
        segments={segments}
        activeKey={segments[speaker]!.key}
        state={state}
        isMicOn
        provider="deepgram"
      />
    </section>,
  )
}

/** How far the speaker's last words lie below the visible part of the transcript, in pixels. */
const hidden = () =>
  find('[data-current]').getBoundingClientRect().bottom -
  find('.standup-transcript__body').getBoundingClientRect().bottom

test('the open transcript follows whoever speaks, but for those who read what was said before', async () => {
  show(2, 1)
  find('.standup-transcript__bar').click()
  await expect.poll(() => find('.standup-transcript').clientHeight).toBeGreaterThan(200)
  await expect.poll(hidden).toBeLessThan(0)
  show(2, 900)
  expect(hidden()).toBeLessThan(0)

  // Scrolling up by hand puts the last words out of sight, which makes the panel stop following.
  const body = find('.standup-transcript__body')
  body.scrollTop = 40
  await expect.poll(hidden).toBeGreaterThan(100)
  // The scroll event comes with the next frame. Without this wait, more words could arrive before
  // the panel knows that somebody scrolled away.
  await new Promise(requestAnimationFrame)
  show(2, 1000)
  expect(body.scrollTop).toBe(40)
  // Another speaker starts the following afresh, even after somebody scrolled away.
  show(0, 400)
  expect(Math.abs(hidden())).toBeLessThan(40)
})

test('of what somebody says only the new sentence is read out', () => {
  const say = (text: string) => draw(<TranscriptText text={text} partial="" />)
  say('Refunds work.')
  // The callback does nothing because `takeRecords` fetches the changes before it could run.
  const changes = new MutationObserver(() => {})
  changes.observe(document.body, { subtree: true, childList: true, characterData: true })
  say('Refunds work. Today I test.')
  // An added node is listed in `addedNodes`. If a text node was changed in place, that list is
  // empty and the target itself holds the text.
  const changed = changes.takeRecords().map(({ addedNodes, target }) => addedNodes[0] ?? target)
  expect(changed.map(({ textContent }) => textContent)).toEqual([' Today I test.'])
})

test('that only the microphone is heard is read out once, not at each turn', async () => {
  const turnTo = (activeKey?: string) =>
    draw(
      <section role="dialog" aria-modal="true">
        <StandupTranscriptPanel
          segments={sampleTranscript}
          activeKey={activeKey}
          state={{ ...state, hasSystemSound: false }}
          isMicOn
          provider="deepgram"
        />
      </section>,
    )
  turnTo(sampleTranscript[0]!.key)
  await expect.poll(() => find('.unseen')?.textContent).toBe(ONLY_MICROPHONE)
  const told = find('.unseen')
  // Without a speaker the bar shows no warning, but the spoken message has to remain.
  turnTo(undefined)
  await new Promise(resolve => setTimeout(resolve, 200))
  // Compares the element itself, since a new one with the same text could be read out again.
  expect(find('.unseen')).toBe(told)
})
