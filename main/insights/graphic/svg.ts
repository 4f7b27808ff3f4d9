interface SvgText {
  text: string
  x: number
  y: number
  colour: string
  size: number
  weight?: number
  /** Needed only outside a group that names the font for all its texts. */
  font?: string
  /** Whether the text ends at `x` instead of beginning there. */
  atEnd?: boolean
}

export function drawText({ text, x, y, colour, size, weight, font, atEnd }: SvgText): string {
  const attributes = [
    `x="${x}" y="${y}" fill="${colour}" font-size="${size}"`,
    weight && `font-weight="${weight}"`,
    font && `font-family="${font}"`,
    atEnd && 'text-anchor="end"',
  ]
  return `<text ${attributes.filter(Boolean).join(' ')}>${escapeXml(text)}</text>`
}

const ENTITIES: Record<string, string> = {
  '<': '&lt;',
  '>': '&gt;',
  '&': '&amp;',
  '"': '&quot;',
  "'": '&apos;',
}

/** XML has no way to write a control character or U+FFFF, and one of them would cost the whole picture. */
export function escapeXml(text: string): string {
  return text.replaceAll(/[\p{Cc}\uFFFE\uFFFF]/gu, ' ').replaceAll(/[<>&"']/g, sign => ENTITIES[sign]!)
}
