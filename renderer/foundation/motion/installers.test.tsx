/*
 * Puts one installer at a time on the page, feeds it pointer events or new elements, and reads the
 * inline styles that follow. Each test hands the removal to uninstall, which the shared clean-up
 * calls. Frames run on a fake clock, so waiting means moving that clock on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installOverlayMotion } from './installOverlayMotion'
import { installPressable } from './installPressable'

let host: HTMLElement
let uninstall: () => void

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] })
  host = document.body.appendChild(document.createElement('main'))
})

afterEach(() => {
  // The installers listen on the document or the body, which outlive host, so removing host alone
  // would leave them at work.
  uninstall()
  host.remove()
  vi.useRealTimers()
})

const play = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const find = (selector: string) => host.querySelector<HTMLElement>(selector)!
const point = (type: string, target: EventTarget) =>
  target.dispatchEvent(new PointerEvent(type, { bubbles: true }))

test('what can be pressed gives way, and comes back wherever the pointer is let go', async () => {
  uninstall = installPressable()
  host.innerHTML = `<div class="qm-card--interactive"><svg></svg></div><button class="primary-button"></button>
    <button class="primary-button" disabled></button><p></p>`
  // Stops the event on its way up, after the capturing listener on the document has already seen
  // it.
  host.addEventListener('pointerup', event => event.stopPropagation())
  const card = find('.qm-card--interactive')
  const button = find('.primary-button')

  point('pointerdown', find('svg'))
  await play(150)
  expect(card.style.transform).toBe('translate3d(0px, 2px, 0px) scale(0.97)')
  // A second finger takes over.
  point('pointerdown', button)
  await play(400)
  expect([card.style.transform, button.style.transform]).toEqual([
    'none',
    'translate3d(0px, 2px, 0px) scale(0.97)',
  ])
  point('pointerup', find('p'))
  await play(400)
  expect(button.style.transform).toBe('none')

  point('pointerdown', find('p'))
  point('pointerdown', find(':disabled'))
  await play(150)
  expect([find('p').style.transform, find(':disabled').style.transform]).toEqual(['', ''])
})

test('every overlay that is added enters, once in its life', async () => {
  uninstall = installOverlayMotion()
  const box = document.createElement('div')
  box.innerHTML = '<div class="qm-dialog"><div class="settings-modal__inline-wizard"></div></div><p></p>'
  const dialog = box.firstElementChild as HTMLElement
  const wizard = dialog.firstElementChild as HTMLElement
  // The observer reports only the box as added, so both overlays must be found inside it.
  host.append(box)
  // Mutation notices arrive in a microtask that the append has queued, so one resolved promise
  // lets them through.
  await Promise.resolve()
  for (const { style } of [dialog, wizard]) {
    expect([style.opacity, style.transform]).toEqual(['0', 'translate3d(0px, 8px, 0px) scale(0.97)'])
  }
  await play(250)
  expect([dialog.style.opacity, dialog.style.transform]).toEqual(['1', 'none'])

  // The same elements are put back: a second entrance would show as opacity 0.
  box.remove()
  host.append(box)
  await Promise.resolve()
  expect(dialog.style.opacity).toBe('1')
})
