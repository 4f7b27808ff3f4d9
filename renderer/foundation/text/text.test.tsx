/*
 * Checks how texts are drawn, from single words through inline marks to whole blocks and diffs.
 * Most tables run their pieces through one reader that turns the drawn elements into a bracketed
 * line, so a row can state its expectation as plain text. The handlers are shared mocks that tests
 * pass in directly or through the citations context. The last tests look at cost instead: time on
 * very long input, and how often work is repeated when something is drawn again.
 */
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { draw, host } from '../testing/draw'
import { AgentCitationsContext } from './AgentCitationsContext'
import { AgentMarkdown } from './AgentMarkdown'
import { buildLineDiff } from './buildLineDiff'
import { LineDiff } from './LineDiff'
import { renderInlineMarkdown } from './renderInlineMarkdown'
import { type RichTextHandlers, renderMessageText, renderRichText } from './renderRichText'
import { WrittenText } from './WrittenText'

// With the spy option the real functions still run and their calls are recorded, which the tests
// on repeated drawing count.
vi.mock(import('./buildLineDiff'), { spy: true })
vi.mock(import('./renderInlineMarkdown'), { spy: true })

const MARKS: [string, string][] = [
  ['.agent-citation', 'open'],
  ['.agent-tool-pill', 'tool'],
  ['.agent-mention', 'person'],
  ['strong', 'b'],
  ['em', 'i'],
  ['code', 'code'],
  ['a', 'a'],
]

/** The shown text, with each piece that is more than text in brackets behind what it is. */
function read(pieces: ReactNode): string {
  // Marks are written into the drawn elements themselves, so nesting survives in the text: a
  // strong "a " with an emphasised "b" inside reads "[b a [i b]]".
  draw(pieces)
  for (const [selector, mark] of MARKS)
    for (const element of host.querySelectorAll(selector)) element.prepend(`[${mark} `)
  for (const [selector] of MARKS) for (const element of host.querySelectorAll(selector)) element.append(']')
  return host.textContent
}

const openTicketKey = vi.fn()
const openCommitSha = vi.fn()
const tickets = { openTicketKey }
const commits = { openCommitSha }
/**
 * The ticket handler comes along so that a row can show keys still being found in the text between
 * mentions.
 */
const named = (...mentionNames: string[]) => ({ mentionNames, openTicketKey })

// The plain rows sit just outside a limit. For a commit, "defaced" has no decimal digit, "a1b2c3"
// has six characters where seven are needed, "ABCDEF1" is in capitals, and twenty times "a1" plus
// "a" makes 41 where 40 are allowed. With asWritten, "1234567" also needs a letter from a to f,
// and "UTF-8" fails because projectKeys holds only "QM". Addresses are cut out first, so the key,
// mention and underscore inside them stay untouched.
test.each<{ text: string; handlers?: RichTextHandlers; shown: string }>([
  { text: 'QM-12, (QM-12).', handlers: tickets, shown: '[open QM-12], ([open QM-12]).' },
  {
    text: 'AB2-7 qm-12 Q-12 QM-12a QM- xQM-12',
    handlers: tickets,
    shown: '[open AB2-7] qm-12 Q-12 QM-12a QM- xQM-12',
  },
  { text: '1a2b3c4 1234567', handlers: commits, shown: '[open 1a2b3c4] [open 1234567]' },
  {
    text: `defaced a1b2c3 ABCDEF1 ${'a1'.repeat(20)}a`,
    handlers: commits,
    shown: `defaced a1b2c3 ABCDEF1 ${'a1'.repeat(20)}a`,
  },
  {
    text: 'QM-12 1a2b3c4 search_tickets e2e_test',
    shown: 'QM-12 1a2b3c4 [tool search tickets] [tool e2e test]',
  },
  {
    text: 'search_Tickets _search_tickets search_tickets_ search__tickets',
    shown: 'search_Tickets _search_tickets search_tickets_ search__tickets',
  },
  {
    text: '@Team Lead, @Teammate, @team',
    handlers: named('Team', ' Team Lead '),
    shown: '[person @Team Lead], [person @Team]mate, @team',
  },
  { text: '@A.B (x) @AxB QM-1', handlers: named('A.B (x)', ''), shown: '[person @A.B (x)] @AxB [open QM-1]' },
  { text: '@Team QM-12', handlers: named(' '), shown: '@Team [open QM-12]' },
  {
    text: 'QM-12 UTF-8 1a2b3c4 1234567',
    handlers: { ...tickets, ...commits, projectKeys: new Set(['QM']), asWritten: true },
    shown: '[open QM-12] UTF-8 [open 1a2b3c4] 1234567',
  },
  {
    text: 'user_id https://x.example/QM-12/@Ada/a_b. ada_l@Ada.example @Ada',
    handlers: { ...named('Ada'), asWritten: true },
    shown: 'user_id https://x.example/QM-12/@Ada/a_b. ada_l@Ada.example [person @Ada]',
  },
])('words of $text', ({ text, handlers, shown }) => {
  expect(read(renderRichText(text, 'text', handlers))).toBe(shown)
})

// Comparing the arrays shows that there is exactly one piece, which the joined text of the reader
// would hide.
test('a text without such words stays one piece, and a message of the user opens nothing', () => {
  expect(renderRichText('', 'text')).toEqual([''])
  expect(renderMessageText('QM-12 as it is', 'text')).toEqual(['QM-12 as it is'])
})

// A target ends at its first closing parenthesis, so one is left over as text after "(b" and after
// "alert(1". A code span becomes a tool pill only if the whole of it is a tool name. A target that
// is no web address leaves just its label.
test.each([
  { text: '**QM-1** QM-1', shown: '[b QM-1] [open QM-1]' },
  { text: '**a *b*** _x_ 2*3*4', shown: '[b a [i b]] _x_ 2*3*4' },
  { text: '**`a`** `*b*`', shown: '[b [code a]] [code *b*]' },
  { text: '`search_tickets` `QM-1`', shown: '[tool search tickets] [code QM-1]' },
  { text: '[a](HTTPS://x.example/(b)) ![c](http://x.example)', shown: '[a a]) ![a c]' },
  { text: '[a](../b) [c](javascript:alert(1)) [d](mailto:x@y.example)', shown: 'a c) [a d]' },
  { text: '<b>x</b> <https://x.example>', shown: '<b>x</b> [a https://x.example]' },
])('forms of $text', ({ text, shown }) => {
  expect(read(renderInlineMarkdown(text, 'text', tickets))).toBe(shown)
})

test('blocks become elements, and citations open what the context says', () => {
  draw(
    <AgentCitationsContext value={tickets}>
      <AgentMarkdown
        content={
          '# a\n##### b\n\n- QM-7\n  - c\n\n3. d\n\n- [x] i\n\n> **tip:** e\n\n```\n*f*\n```\n---\n| g |\n|---|\n| h |'
        }
      />
    </AgentCitationsContext>,
  )
  const container = host.querySelector('.agent-markdown')!
  // Each entry is a tag and all the text below it, so the nested item "c" runs on from "QM-7", and
  // the rule, which has no text, leaves a space after "HR".
  expect([...container.children].map(({ tagName, textContent }) => `${tagName} ${textContent}`)).toEqual([
    ...['H3 a', 'H6 b', 'UL QM-7c', 'OL d', 'UL i', 'BLOCKQUOTE Tip: e', 'PRE *f*', 'HR ', 'DIV gh'],
  ])
  expect(container.querySelector('li li')!.textContent).toBe('c')
  expect(container.querySelector('ol')!.start).toBe(3)
  expect(container.querySelector('input')).toMatchObject({ checked: true, ariaLabel: 'Done' })
  host.querySelector('button')!.click()
  // The whole list of arguments is compared, so the click event must not be passed on along with
  // the key.
  expect(openTicketKey.mock.lastCall).toEqual(['QM-7'])
})

test("names in people's own texts stay as they are, in code and marks as well", () => {
  // A tool pill shows its name with spaces, so "user id" or "e2e test" in the result would mean
  // that a name had been drawn as one.
  draw(<WrittenText content={'Rename `user_id` in order_items, **not** `in **the** e2e_test`'} />)
  expect(host.textContent).toBe('Rename user_id in order_items, not in **the** e2e_test')
})

test('an attachment or a picture shows as its name', () => {
  // Without a name after the colon, the chip falls back to the word for its kind.
  draw(<AgentMarkdown content={'See [attachment: Seat map.pdf], [attachment], [image: Pier] and [image]'} />)
  expect([...host.querySelectorAll('.qm-chip')].map(chip => chip.textContent)).toEqual([
    'Seat map.pdf',
    'Attachment',
    'Pier',
    'Image',
  ])
})

test.each([
  ['[attachment: ', 400_000],
  ['a.', 80_000],
])('a page of "%s" without an end is no trouble', (beginning, times) => {
  // This makes 5.2 million characters of unclosed brackets, or 160,000 of "a." that could each
  // begin a mailbox. A name stops at the next "[" and a mailbox at 64 characters, so each attempt
  // stays short. Unlimited, the second text would take billions of steps.
  const text = beginning.repeat(times)
  const begun = performance.now()
  expect(renderRichText(text, '', { asWritten: true })).toEqual([text])
  expect(performance.now() - begun).toBeLessThan(5000)
})

test('of an answer that streams in, only the text that changed is drawn again', () => {
  const answer = `${'- QM-1 is **done**\n'.repeat(50)}\nAll of `
  draw(<AgentMarkdown content={answer} />)
  // Forgets the calls of the first drawing, so that what is listed below comes from the second
  // alone. The fifty list items are unchanged and must not appear there.
  vi.mocked(renderInlineMarkdown).mockClear()
  draw(<AgentMarkdown content={`${answer}them`} />)
  expect(vi.mocked(renderInlineMarkdown).mock.calls.map(([text]) => text)).toEqual(['All of them'])
})

test('the rows of a diff are built once for a pair of texts', () => {
  // The title changes what surrounds the diff while both texts stay equal, which forces a new
  // drawing without a reason to compare again.
  const drawn = (title: string, proposed: string) => {
    draw(
      <section title={title}>
        <LineDiff current={'a\nb'} proposed={proposed} />
      </section>,
    )
    return [...host.querySelectorAll('li')].map(row => row.textContent)
  }
  // A no-break space stands for the sign of an unchanged row and for the content of an empty line.
  expect(drawn('closed', 'a\n\nc')).toEqual(['\u00a0a', '−b', '+\u00a0', '+c'])
  drawn('open', 'a\n\nc')
  // The count covers both drawings above, so it would be off if an earlier test had built a diff.
  expect(buildLineDiff).toHaveBeenCalledTimes(1)
  expect(drawn('open', 'a\nb')).toEqual(['\u00a0a', '\u00a0b'])
})
