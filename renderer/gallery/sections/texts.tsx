/*
 * Renders a long agent answer in Markdown next to a line diff of two short texts. The answer is
 * complete at first; the button sets the shown length to 0, and an effect then lets it grow step
 * by step, which shows how half-finished Markdown looks during streaming. Both sit inside the
 * citations context, which supplies the handlers for ticket keys and commits and the names that
 * count as mentions.
 */
import { useEffect, useState } from 'react'
import { Button } from '../../foundation/components/Button'
import { AgentCitationsContext } from '../../foundation/text/AgentCitationsContext'
import { AgentMarkdown } from '../../foundation/text/AgentMarkdown'
import { LineDiff } from '../../foundation/text/LineDiff'

export const title = 'Texts'
export const order = 7

/**
 * Backticks are escaped because the text is itself a template literal.
 */
const ANSWER = `# Refunds of last Monday

The ledger locked **1,204 accounts** during the fee run and answered 409. The worker took that for a *network fault* and paid again. 9f31c07 fixes it, but PAY-1482 does not say when it is done. @Ines Carvalho wrote the [runbook](https://wiki.example/refunds).

## What could pay twice

- PAY-1471: keys expire after 24 h, so a late retry counts as a new refund.
- PAY-1445: a partial capture leaves one cent, and the nightly job refunds it with \`mode=full\`.

1. Read the 409 back with search_tickets and \`get_commit_diff\`:
  - by the refund, **not by the *attempt***
  - ~~by the day~~
2. Keep the key for as long as the refund is open.

- [x] Stop the fee run
- [ ] Tell the [shops](https://wiki.example/shops) that wait for their money

> **warning:** Start nothing before the ledger is free.

> A refund is done when the ledger says so,
> not when the worker has sent it.

\`\`\`ts
if (reply.status === 409) return await readBack(refund.id)
\`\`\`

| Team | Refunds | Twice |
|---|---|---|
| Cards | 8,120 | 1,204 |
| SEPA | 2,377 | 0 |

---

### Next

Nothing was paid out after 14:20.`

const CURRENT = `When the ledger answers 409 the worker treats it as a transport failure.
It posts the refund again.
`
/**
 * Compared with CURRENT, the first line is equal, the second is longer, and a blank and a closing
 * line are new.
 */
const PROPOSED = `When the ledger answers 409 the worker treats it as a transport failure.
It posts the refund again, with a new idempotency key.

Done when a 409 is read back.`

/**
 * Defined outside the component so that the context value stays the same object through the many
 * renders of a stream.
 */
const HANDLERS = { openTicketKey: () => {}, openCommitSha: () => {}, mentionNames: ['Ines Carvalho'] }

export function Section() {
  const [length, setLength] = useState(ANSWER.length)
  useEffect(() => {
    // Ends the chain of timers. The last step may overshoot the text by up to four characters,
    // which slice ignores.
    if (length >= ANSWER.length) return
    const timer = setTimeout(() => setLength(length + 5), 16)
    // Cancels the pending step when the length changes or the section unmounts. Without it, a
    // restart halfway through could be overwritten by the old step's length + 5.
    return () => clearTimeout(timer)
  }, [length])
  return (
    <AgentCitationsContext value={HANDLERS}>
      <div className="gallery__line">
        <Button small onClick={() => setLength(0)}>
          Stream it in
        </Button>
      </div>
      <div className="gallery__columns">
        <AgentMarkdown content={ANSWER.slice(0, length)} />
        <LineDiff current={CURRENT} proposed={PROPOSED} />
      </div>
    </AgentCitationsContext>
  )
}
