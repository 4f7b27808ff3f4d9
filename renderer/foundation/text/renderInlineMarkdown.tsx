/*
 * Draws the inline marks of one block as React nodes. The text is first split into forms, which
 * are then walked recursively: text and code go through the two functions of Draw, everything else
 * becomes an element around its own drawn content. Keys grow along that path, so a form at 6 under
 * "text" has the key "text-6" and its children start from there.
 */
import type { ReactNode } from 'react'
import { findInlineForms, type InlineForm } from '../../../shared/text/findInlineForms'
import { isWebAddress } from '../../../shared/text/isWebAddress'
import { isToolToken, type RichTextHandlers, renderRichText } from './renderRichText'
import { ToolPill } from './ToolPill'

/** The strong text, emphasis, code and links inside one block; the text between them is rich text. */
export function renderInlineMarkdown(
  text: string,
  keyPrefix: string,
  handlers: RichTextHandlers = {},
): ReactNode[] {
  if (!text) return ['']
  return drawForms(findInlineForms(text), keyPrefix, {
    drawText: (rest, restPrefix) => renderRichText(rest, restPrefix, handlers),
    drawCode: (code, key) =>
      isToolToken(code) && !handlers.asWritten ? (
        <ToolPill key={key} name={code} />
      ) : (
        <code key={key}>{code}</code>
      ),
  })
}

interface Draw {
  drawText: (text: string, keyPrefix: string) => ReactNode[]
  drawCode: (text: string, key: string) => ReactNode
}

/** Keys are made of positions, so a text that grows keeps the pieces it has. */
function drawForms(forms: readonly InlineForm[], keyPrefix: string, draw: Draw): ReactNode[] {
  return forms.flatMap(form => {
    const key = `${keyPrefix}-${form.at}`
    return form.type === 'text' ? draw.drawText(form.text, key) : drawForm(form, key, draw)
  })
}

function drawForm(form: Exclude<InlineForm, { type: 'text' }>, key: string, draw: Draw): ReactNode {
  if (form.type === 'code') return draw.drawCode(form.text, key)
  // A card has no label of its own, so its address serves as both target and label.
  if (form.type === 'card') return drawLink(form.text, form.text, key)
  // Within a form, text comes back as it is, so the key in "**QM-1**" is bold but no button. Code
  // is still drawn by the caller's drawCode.
  const inner = drawForms(form.content, key, { ...draw, drawText: text => [text] })
  switch (form.type) {
    case 'strong':
      return <strong key={key}>{inner}</strong>
    case 'emphasis':
      return <em key={key}>{inner}</em>
    case 'strike':
      return <s key={key}>{inner}</s>
    case 'link':
      // Without a web address only the label remains, so "[a](../b)" shows "a". It is an array
      // here, which flatMap in drawForms spreads among the neighbouring pieces.
      return isWebAddress(form.target) ? drawLink(form.target, inner, key) : inner
  }
}

function drawLink(target: string, label: ReactNode, key: string): ReactNode {
  return (
    <a key={key} href={target} target="_blank" rel="noreferrer">
      {label}
    </a>
  )
}
