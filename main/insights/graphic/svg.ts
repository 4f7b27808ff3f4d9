/** @param attributes further ones, with a space before each */
export function drawText(
  text: string,
  { x, y }: { x: number; y: number },
  colour: string,
  size: number,
  weight: number | undefined,
  attributes = '',
): string {
  const bold = weight ? ` font-weight="${weight}"` : ''
  return `<text x="${x}" y="${y}" fill="${colour}" font-size="${size}"${bold}${attributes}>${escapeXml(text)}</text>`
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
