import { cutText } from '../../../shared/text/cutText'

/** How wide the letters of the font Inter are, as a share of the font size. The first pattern that matches counts. */
const WIDTHS: readonly [letters: RegExp, width: number][] = [
  [/[ijlftrI1 .,:;!|/()[\]'-]/, 0.34],
  [/[mwM]/, 0.9],
  [/[W—@%\u2e80-\u{3ffff}]/u, 1],
  [/\p{Lu}/u, 0.71],
]
const OTHER_WIDTH = 0.6

/** About how many pixels the text will take when it is drawn. */
export function widthOf(text: string, size: number): number {
  let width = 0
  for (const letter of text) width += WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? OTHER_WIDTH
  return width * size
}

/** What a line has room for. */
export interface Room {
  /** The most characters, where a line that fills the width would be too long to read well. */
  chars?: number
  width: number
  /** The font size. */
  size: number
}

/** Chinese and Japanese have no blanks between words: a line may end behind each letter, with the marks around it. */
const PIECE =
  / ?(?:[\p{Ps}\p{Pi}]*[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}][\p{Pe}\p{Pf}\p{Po}ー]*|[^ \p{sc=Han}\p{sc=Hira}\p{sc=Kana}]+)/gu

/** A word that is longer than a line stands alone on one, unbroken. */
export function wrapText(text: string, { chars = Infinity, width, size }: Room): string[] {
  const lines: string[] = []
  let line = ''
  for (const [piece] of text.trim().replaceAll(/\s+/g, ' ').matchAll(PIECE)) {
    const longer = line + piece
    if (line && (longer.length > chars || widthOf(longer, size) > width)) {
      lines.push(line)
      line = piece.trimStart()
    } else line = longer
  }
  return [...lines, line]
}

/** How small a line may become, as a share of its font size, before it is cut instead. */
const SMALLEST = 0.75

/** Writes a line that can't be wrapped, such as a long address, smaller, and cuts it where that isn't enough. */
export function fitLine(text: string, { width, size }: Pick<Room, 'width' | 'size'>) {
  const fitting = width / widthOf(text, size)
  if (fitting >= 1) return { text, size }
  if (fitting >= SMALLEST) return { text, size: size * fitting }
  const kept = Math.floor((text.length * fitting) / SMALLEST) - 1
  return { text: `${cutText(text, kept)}…`, size: size * SMALLEST }
}
