import { findInlineForms, type InlineForm } from '../../../shared/text/findInlineForms'

/** The words of a formatted text, without its marks and in one line. Marks within code stay as they are. */
export function cleanMarkdown(markdown: string): string {
  return wordsOf(findInlineForms(markdown)).replaceAll(/\s+/g, ' ').trim()
}

/**
 * One or more emoji, with the blanks around them and a punctuation mark behind. Signs such as "→" and "©" are in the
 * picture's own font, and stay.
 */
const EMOJI =
  /\s*(?:(?![©®™‼⁉←-⇿▪▶◀])[\p{Extended_Pictographic}\p{Regional_Indicator}][\u200D\p{Emoji_Modifier}]*\s*)+([.,;:!?)]?)/gu

/** For pictures: many computers draw boxes for emoji. */
export function withoutEmoji(text: string): string {
  return text
    .replaceAll(/[\uFE0F\u20E3]/g, '')
    .replaceAll(EMOJI, (_, mark: string) => mark || ' ')
    .trim()
}

/** Underscores format a text only when they stand around whole words: those within "retry_count" belong to it. */
const UNDERLINED = /(?<![\p{L}\p{N}_])(_{1,2})(?=[^\s_])(.*?[^\s_])\1(?![\p{L}\p{N}_])/gu

function wordsOf(forms: readonly InlineForm[]): string {
  return forms
    .map(form => {
      if (form.type === 'text') return form.text.replaceAll(UNDERLINED, '$2')
      return 'content' in form ? wordsOf(form.content) : form.text
    })
    .join('')
}
