import { findInlineForms, type InlineForm } from '../../../shared/text/findInlineForms'

/** The words of a formatted text in one line. What is written as code stays as it is. */
export function plainText(markdown: string): string {
  return wordsOf(findInlineForms(markdown)).replaceAll(/\s+/g, ' ').trim()
}

/** Underscores mark words only from outside: those of "retry_count" belong to it. */
const UNDERLINED = /(?<![\p{L}\p{N}_])(_{1,2})(?=[^\s_])(.*?[^\s_])\1(?![\p{L}\p{N}_])/gu

function wordsOf(forms: readonly InlineForm[]): string {
  return forms
    .map(form => {
      if (form.type === 'text') return form.text.replaceAll(UNDERLINED, '$2')
      return 'content' in form ? wordsOf(form.content) : form.text
    })
    .join('')
}
