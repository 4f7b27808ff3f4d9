/*
 * Draws a checkbox, a progress bar, a tab and a pressed button under emulated forced colours, then
 * reads their computed styles to see that each still stands out from what surrounds it.
 */
import './index.css'
import { expect, onTestFinished, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { Button } from '../components/Button'
import { Checkbox } from '../components/Checkbox'
import { ProgressBar } from '../components/ProgressBar'
import { QmTabs } from '../controls/QmTabs'
import { draw, host } from '../testing/draw'
import { contrast, groundOf, readColour } from './contrast'

interface DebuggingSession {
  send(method: string, input: object): Promise<unknown>
}

const forceColours = (value: 'active' | 'none') =>
  (cdp() as unknown as DebuggingSession).send('Emulation.setEmulatedMedia', {
    features: [{ name: 'forced-colors', value }],
  })

test('where the system colours the page, ticks and bars show, and what is chosen or pressed', async () => {
  await forceColours('active')
  // The emulation belongs to the browser, not to what is drawn, so without this it would carry
  // over into whatever runs next on the page.
  onTestFinished(() => void forceColours('none'))
  draw(
    <>
      <Checkbox checked onChange={() => {}}>
        Hide bots
      </Checkbox>
      <ProgressBar label="Sync" percent={40} />
      <QmTabs tabs={[{ id: 'queue', label: 'Queue' }]} activeId="queue" onSelect={() => {}} />
      <Button aria-pressed>Steer</Button>
    </>,
  )
  const find = (selector: string) => host.querySelector(selector)!
  // The tick is a pseudo-element, which querySelector cannot fetch, so its colour is asked for
  // through the box that carries it.
  const tick = readColour(getComputedStyle(find('.qm-check'), '::before').backgroundColor)
  expect(contrast(tick, groundOf(find('.qm-check')))).toBeGreaterThan(4.5)
  const bar = find('.qm-progress__fill')
  expect(contrast(groundOf(bar), groundOf(bar.parentElement!))).toBeGreaterThan(3)
  for (const chosen of ['[role=tab]', '[aria-pressed]'])
    expect(getComputedStyle(find(chosen)).outlineStyle).toBe('solid')
})
