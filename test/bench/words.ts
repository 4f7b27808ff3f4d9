/*
 * Makes up titles and sentences for benchmark data from three fixed lists of words. The lists are
 * cut up once per writer, and each choice goes through the dice that were handed in, so all
 * functions of a writer draw from the same dice. A title takes four picks, and a sentence is a
 * title with one more part behind it.
 */
import type { Dice } from '../atlassian/dice'

const verbs = 'Add Fix Remove Speed-up Rework Document Test Retry Cache Split Merge Translate Validate Hide'
const parts = `invoice refund basket login session search filter report export import webhook queue invitation
  calendar reminder receipt voucher address shipment label stock warehouse supplier contract consent profile avatar
  password passkey billing currency rounding discount coupon newsletter template footer sidebar keyboard focus`
/**
 * Places hold spaces, so semicolons part them; the line breaks after a semicolon are swallowed by
 * the split.
 */
const places = `on slow networks;for returning customers;in the mobile app;after a time-out;when the list is empty;
  for large accounts;behind the feature switch;in the nightly job;during checkout;on the second attempt;for guests;
  when two people edit at once;with right-to-left text;before the trial ends;on the status page;in the audit trail`

export interface Writer {
  pick<Item>(items: readonly Item[]): Item
  number(below: number): number
  title(): string
  text(sentences: number): string
}

export function writerFrom(dice: Dice): Writer {
  const lists = {
    verbs: verbs.split(/\s+/),
    parts: parts.split(/\s+/),
    places: places.split(/;\s*/),
  }
  const number = (below: number) => dice.below(below)
  const pick = <Item>(items: readonly Item[]) => dice.pick(items)
  const title = () => `${pick(lists.verbs)} ${pick(lists.parts)} ${pick(lists.parts)} ${pick(lists.places)}`
  // Zero sentences give an empty string; two take ten picks.
  const text = (sentences: number) =>
    Array.from({ length: sentences }, () => `${title()}, so that the ${pick(lists.parts)} stays right.`).join(
      ' ',
    )
  return { pick, number, title, text }
}
