/*
 * Checks `findInlineForms` by writing its nested forms back as one string, which is easier to read
 * in a table than objects. The first table covers what becomes a form and what stays text, the
 * second very long texts full of openings.
 */
import { expect, test } from 'vitest'
import { findInlineForms, type InlineForm } from './findInlineForms'

/** Writes each form as its type and what it holds. */
const show = (forms: readonly InlineForm[]): string =>
  forms
    .map(form => {
      if (form.type === 'text') return form.text
      // Code and cards hold plain text, while the other forms hold further forms and are written
      // recursively.
      const inner = 'content' in form ? show(form.content) : form.text
      return `{${form.type}${form.type === 'link' ? ` ${form.target}` : ''}: ${inner}}`
    })
    .join('')

// In the third row, the first `***` closes the strong text with two stars, as it was opened last,
// then the emphasis with one.
test.each([
  ['**a** *b* ~~c~~ `d`', '{strong: a} {emphasis: b} {strike: c} {code: d}'],
  ['**a *b* ~~c~~** ***d***', '{strong: a {emphasis: b} {strike: c}} {emphasis: {strong: d}}'],
  ['*a **b*** **c *d***', '{emphasis: a {strong: b}} {strong: c {emphasis: d}}'],
  ['*a***b** **c***d*', '{emphasis: a}{strong: b} {strong: c}{emphasis: d}'],
  ['2 * 3 * 4, *.ts and *.js, 2*3*4', '2 * 3 * 4, *.ts and *.js, 2*3*4'],
  ['a**b**c ** d** **e ** _f_ ****', 'a{strong: b}c ** d** **e ** _f_ ****'],
  ['**open *a* [b', '**open {emphasis: a} [b'],
  ['`**a**` **`b`** ` c ` `d', '{code: **a**} {strong: {code: b}} ` c ` `d'],
  ['[**a** [b]](https://c.example/(d))', '{link https://c.example/(d: {strong: a} [b]})'],
  ['**[a](b)** [c [d](e)](f) [g]() [](h)', '{strong: {link b: a}} [c {link e: d}](f) [g]() [](h)'],
  ['*a [b* c](d)', '{emphasis: a [b} c](d)'],
  ['<https://a.example/?b=*c*> <b>', '{card: https://a.example/?b=*c*} <b>'],
  [
    '**https://a.example/*/b/*/c_d** [https://a.example/~~e~~f](g)',
    '{strong: https://a.example/*/b/*/c_d} {link g: https://a.example/~~e~~f}',
  ],
  ['', ''],
])('%s', (text, shown) => {
  expect(show(findInlineForms(text))).toBe(shown)
})

test.each(['[', '[a](', '[*a*', '**a ', '*a', '`', '~~[**', '<https://', 'https://*', '](a)'])(
  'a long text of "%s" is read in one go',
  unit => {
    // The ")" near the end keeps each "[" before it open as a possible link.
    const text = `${unit.repeat(60_000)} )*`
    expect(findInlineForms(text)[0]?.at).toBe(0)
  },
)
