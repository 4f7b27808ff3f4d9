/*
 * Creates a draft proposal for a documentation page from inside the browser, through the app's own
 * `window.quartzMill`. The page must already have that object, or the call rejects.
 */
import type { Page } from 'puppeteer-core'

const TITLE = 'Refunds in five questions'
const TEXT = `Support gets the same five questions about refunds every week. This page answers them in the words that we use with passengers; "Refund rules" has the small print.

| Question | Answer |
| --- | --- |
| How long does it take? | Until the next working day, on the way it was paid |
| I moved my booking. Where is the difference? | It comes by itself, with an e-mail |
| The ferry didn't sail | Everything is paid back, the cabin too |
| I used a part of my voucher | What is left of it stays valid |
| I am not on the passenger list any more | Call us: a person looks at it the same day |

*The demo's own voice. Nothing of this was written by a language model.*`

/** A page that waits for somebody to apply it, as the assistant's proposals do. */
export async function proposePage(page: Page): Promise<void> {
  // The callback runs in the browser and can't see this module's constants, so both are passed as
  // arguments. `evaluate` waits for its promise, so the proposal call has finished when this
  // returns.
  await page.evaluate(
    async (title, bodyMarkdown) => {
      await window.quartzMill.createDocDraftProposal({ title, bodyMarkdown, spaceKey: 'PASS' })
    },
    TITLE,
    TEXT,
  )
}
