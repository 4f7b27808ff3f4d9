import { cutText } from '../../../shared/text/cutText'

/** How wide the letters of Inter are, beside their size. */
const WIDTHS: readonly [letters: RegExp, width: number][] = [
  [/[ijlftrI1 .,:;!|/()[\]'-]/, 0.34],
  [/[mwMW—@%]/, 0.93],
  [/[\u2e80-\u{3ffff}]/u, 1],
  [/\p{Lu}/u, 0.71],
]
const OTHER_WIDTH = 0.6

/** About as wide as it will be drawn. */
export function widthOf(text: string, size: number): number {
  let width = 0
  for (const letter of text) width += WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? OTHER_WIDTH
  return width * size
}

/** What a line has room for. */
export interface Room {
  /** Fewer than there is room for where a full line would be hard to read. */
  chars?: number
  width: number
  size: number
}

/** Chinese and Japanese have no blanks between words: a line may end behind each letter, with the marks around it. */
const PIECE =
  / ?(?:[\p{Ps}\p{Pi}]*[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}][\p{Pe}\p{Pf}\p{Po}ー]*|[^ \p{sc=Han}\p{sc=Hira}\p{sc=Kana}]+)/gu

/** A longer word stands alone on its line, unbroken. */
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

const SMALLEST = 0.75

/** An address can't be wrapped, so it is written smaller, and cut before nobody could read it. */
export function fitLine(text: string, { width, size }: Pick<Room, 'width' | 'size'>) {
  const fitting = width / widthOf(text, size)
  if (fitting >= 1) return { text, size }
  if (fitting >= SMALLEST) return { text, size: size * fitting }
  const kept = Math.floor((text.length * fitting) / SMALLEST) - 1
  return { text: `${cutText(text, kept)}…`, size: size * SMALLEST }
}
