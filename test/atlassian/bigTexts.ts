/*
 * Makes a stock of issue descriptions, comments and page bodies up front, and returns functions
 * that draw from it. Descriptions and comments are trees of nodes, page bodies are strings of
 * markup. Drawing hands out the same objects again and again, which keeps a large site small in
 * memory, but a description changed in place changes for every issue that shares it.
 */
import type { Dice } from './dice'
import type { AdfNode } from './siteData'

const VERBS = [
  'Speed up',
  'Repair',
  'Replace',
  'Document',
  'Log',
  'Cache',
  'Retry',
  'Split',
  'Validate',
  'Translate',
]
const THINGS = [
  'the invoice export',
  'password resets',
  'the nightly import',
  'search results',
  'the order list',
]
const PLACES = [
  'on slow connections',
  'for large accounts',
  'after an upgrade',
  'in the mobile app',
  'for guests',
]
const LABELS = ['backend', 'frontend', 'performance', 'security', 'customer', 'tech-debt', 'quick-win']
const SENTENCES = [
  'Support sees this about twice a week, mostly from accounts with more than a thousand entries.',
  'The request finishes in the logs, but the page keeps waiting for an answer that has already come.',
  'We agreed to keep the old behaviour for existing customers until the end of the quarter.',
  'Nothing is lost: the second attempt always succeeds, it only costs people time and trust.',
  'The numbers on the dashboard include cancelled entries, which is why they differ from the export.',
  'Whoever picks this up should talk to the data team first, since they read the same table.',
  'A flag turns it off for one account at a time, so we can watch the first week closely.',
]
const CODE = 'select account_id, count(*) from entries\nwhere state = :state\ngroup by account_id'

/** Texts of the length and make that real ones have; a few hundred of them, shared by all records. */
export function bigTexts(dice: Dice) {
  const text = (words: string): AdfNode => ({ type: 'text', text: words })
  // The first sentence ends in a space because the bold text follows in a node of its own, and
  // nothing else would part the two.
  const paragraph = () => ({
    type: 'paragraph',
    content: [text(`${dice.pick(SENTENCES)} `), { ...text('See the notes.'), marks: [{ type: 'strong' }] }],
  })
  const item = () => ({ type: 'listItem', content: [paragraph()] })
  const heading = (words: string) => ({ type: 'heading', attrs: { level: 2 }, content: [text(words)] })
  const document = (content: AdfNode[]): AdfNode => ({ type: 'doc', version: 1, content })
  // A single node, which appears in about three of ten documents.
  const code: AdfNode = { type: 'codeBlock', attrs: { language: 'sql' }, content: [text(CODE)] }

  // The whole stock is drawn before the first title or label, so changing its size also changes
  // what the dice give to the records later.
  const documents = Array.from({ length: 200 }, () =>
    document([
      paragraph(),
      heading('What happens'),
      paragraph(),
      { type: 'bulletList', content: [item(), item(), item()] },
      ...(dice.roll() < 0.3 ? [code] : []),
      heading('What we want'),
      paragraph(),
    ]),
  )
  const comments = Array.from({ length: 50 }, () => document([paragraph()]))
  // The words go into the markup as they are, so entries of THINGS and SENTENCES have to do
  // without characters that HTML treats as its own, such as < and &.
  const section = () =>
    `<h2>${dice.pick(THINGS)}</h2><p>${dice.pick(SENTENCES)}</p><ul><li><p>${dice.pick(SENTENCES)}</p></li></ul>`
  const bodies = Array.from({ length: 100 }, () => Array.from({ length: 8 }, section).join(''))

  return {
    // Ten verbs, five things and five places make 250 titles, such as "Cache search results for
    // guests", so a large site has many issues with the same one.
    title: () => `${dice.pick(VERBS)} ${dice.pick(THINGS)} ${dice.pick(PLACES)}`,
    document: () => dice.pick(documents),
    comment: () => dice.pick(comments),
    // Each of the seven labels is rolled for separately, which gives 1.4 on average and sometimes
    // none.
    labels: () => LABELS.filter(() => dice.roll() < 0.2),
    storage: () => dice.pick(bodies),
  }
}
