import type { ReactNode } from 'react'
import { findInlineForms } from './findInlineForms'
import { isToolToken, type RichTextHandlers, renderRichText } from './renderRichText'
import { replaceMatches } from './replaceMatches'
import { ToolPill } from './ToolPill'

const LINK_TARGET = /^(?:https?:\/\/|mailto:)/i

/** The strong text, emphasis, code and links inside one block; the text between them is rich text. */
export function renderInlineMarkdown(
  text: string,
  keyPrefix: string,
  handlers: RichTextHandlers = {},
): ReactNode[] {
  return replaceMatches(
    text,
    keyPrefix,
    findInlineForms(text),
    ({ groups }, key) => {
      const { strong, emphasis, code, label, target } = groups!
      if (strong) return <strong key={key}>{strong}</strong>
      if (emphasis) return <em key={key}>{emphasis}</em>
      if (code) return isToolToken(code) ? <ToolPill key={key} name={code} /> : <code key={key}>{code}</code>
      if (!LINK_TARGET.test(target!)) return label
      return (
        <a key={key} href={target} target="_blank" rel="noreferrer">
          {label}
        </a>
      )
    },
    (rest, restPrefix) => renderRichText(rest, restPrefix, handlers),
  )
}
