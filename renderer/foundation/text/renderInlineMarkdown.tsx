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
  return drawForms(findInlineForms(text), keyPrefix, (rest, restPrefix) =>
    renderRichText(rest, restPrefix, handlers),
  )
}

type DrawText = (text: string, keyPrefix: string) => ReactNode[]

/** Keys are made of positions, so a text that grows keeps the pieces it has. */
function drawForms(forms: readonly InlineForm[], keyPrefix: string, drawText: DrawText): ReactNode[] {
  return forms.flatMap(form => {
    const key = `${keyPrefix}-${form.at}`
    return form.type === 'text' ? drawText(form.text, key) : drawForm(form, key)
  })
}

function drawForm(form: Exclude<InlineForm, { type: 'text' }>, key: string): ReactNode {
  if (form.type === 'code') {
    const { text } = form
    return isToolToken(text) ? <ToolPill key={key} name={text} /> : <code key={key}>{text}</code>
  }
  if (form.type === 'card') return drawLink(form.text, form.text, key)
  const inner = drawForms(form.content, key, text => [text])
  switch (form.type) {
    case 'strong':
      return <strong key={key}>{inner}</strong>
    case 'emphasis':
      return <em key={key}>{inner}</em>
    case 'strike':
      return <s key={key}>{inner}</s>
    case 'link':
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
