/*
 * Drives the launched app through a person's usual acts and counts the milliseconds of script that
 * each one causes. Every act goes through the function that watchScripting returns, which waits
 * for the page to come to rest, so the work of one act doesn't run into the next. The acts that
 * restore the starting state go through it as well, with their result dropped.
 */
import type { Page } from 'puppeteer-core'
import { launchApp } from '../../support/launchApp'
import { filledDataFolder } from '../dataFolders'
import { median } from '../measure'
import type { Area, Row } from '../printArea'

const ROUNDS = 5

/** How long the page's own code works for what a person does most, with 5,000 tickets in the active space. */
export async function benchPage(): Promise<Area> {
  const app = await launchApp({ dataDir: filledDataFolder() })
  try {
    const { page } = app
    const scripting = await watchScripting(page)
    // Clicks the first element that matches the selector and contains the text. An empty text is
    // contained in every one, so the first match is taken. With no match the click throws and the
    // benchmark ends.
    const press = (selector: string, text = '') =>
      page.evaluate(
        (wanted, label) => {
          const found = [...document.querySelectorAll<HTMLElement>(wanted)]
          found.find(({ textContent }) => textContent.includes(label))!.click()
        },
        selector,
        text,
      )
    const open = (view: string) => press('nav[aria-label="Primary views"] button', view)
    // Until the canvas exists the condition is undefined, which counts as not yet.
    await page.waitForFunction(
      key => document.querySelector('.canvas')?.textContent.includes(key),
      {},
      'QM1-',
    )
    // An act that does nothing: it waits out the scripts still running from the start, which would
    // otherwise count towards the first switch.
    await scripting(async () => {})

    // Measured apart from the rounds, because only this switch meets a board that hasn't been
    // shown before.
    const first = await scripting(() => open('Board'))
    const times = { switching: [] as number[], typing: [] as number[], opening: [] as number[] }
    // Each round ends as it began, with an empty filter and the panel closed. Leaving out the
    // Backspace would let the filter grow by a letter a round, and fewer cards would be drawn.
    for (let round = 0; round < ROUNDS; round += 1) {
      await scripting(() => open('Dashboard'))
      times.switching.push(await scripting(() => open('Board')))
      await page.focus('.board-search input')
      times.typing.push(await scripting(() => page.keyboard.type('r')))
      await scripting(() => page.keyboard.press('Backspace'))
      times.opening.push(await scripting(() => press('.board-card')))
      await scripting(() => press('.qm-drawer [aria-label="Close task panel"]'))
    }
    const row = (name: string, ours: number): Row => ({ name, ours, most: 100 })
    return {
      title: 'Page: scripting, with 5,000 tickets in the active space',
      rows: [
        row('switch to the board, first time', first),
        row('switch to the board again', median(times.switching)),
        row('type a letter in its filter', median(times.typing)),
        row('open a ticket', median(times.opening)),
      ],
    }
  } finally {
    await app.stop()
  }
}

/** The time that the page's scripts run from an act until the page has come to rest. */
async function watchScripting(page: Page): Promise<(act: () => Promise<unknown>) => Promise<number>> {
  const session = await page.createCDPSession()
  // Time spent waiting for a processor that others use doesn't count.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  // The browser reports a running sum in seconds, hence the factor of 1000 and the differences
  // taken below.
  const total = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'ScriptDuration')!.value * 1000
  }
  return async act => {
    const before = await total()
    await act()
    // The page is at rest once 300 ms add less than 1 ms of script. Starting from 1000, samples of
    // 1080, 1090 and 1090.4 end the loop at the third, with 90.4 as the result. The pauses
    // themselves cost nothing in the figure, as only script time is summed.
    for (let last = before; ; ) {
      await new Promise(resolve => setTimeout(resolve, 300))
      const now = await total()
      if (now - last < 1) return now - before
      last = now
    }
  }
}
