/** A piece of a block's text. `at` is where it begins there. */
export type InlineForm =
  | { type: 'text'; at: number; text: string }
  | { type: 'code'; at: number; text: string }
  | { type: 'card'; at: number; text: string }
  | { type: InlineMark; at: number; content: InlineForm[] }
  | { type: 'link'; at: number; target: string; content: InlineForm[] }

export type InlineMark = 'strong' | 'emphasis' | 'strike'

/** Where a mark or a link may have begun: as long as nothing closes it, it is text like any other. */
interface Opening {
  at: number
  length: number
  /** How many forms there were before this opening. */
  place: number
}

/** An address is read past: what looks like a mark within it is part of it. */
const TOKEN =
  /`(?!\s)([^`]*[^`\s])`|<(https?:\/\/[^<>\s]+)>|https?:\/\/[^\s<>`()[\]]*[^\s<>`()[\]*~.,;:!?]|\*+|~+|\[|\](\()?/gi
const LETTER = /[\p{L}\p{N}]/u

/**
 * The strong text, emphasis, code and links of one block, and the text between them. Forms nest, though none in its
 * own kind. Marks count only without blanks at their inner ends, and a single "*" only without a letter or digit at
 * its outer side, so that "2 * 3 * 4", "*.ts" and "2*3*4" stay as they are. A text is read in one go, whatever it
 * holds: what is open is remembered and never looked for.
 */
export function findInlineForms(text: string): InlineForm[] {
  if (!/[`*~[<]/.test(text)) return text ? [{ type: 'text', at: 0, text }] : []
  const forms: InlineForm[] = []
  const marks = new Map<InlineMark, Opening>()
  const brackets: Opening[] = []
  const lastEnd = text.lastIndexOf(')')
  /** The text from here on belongs to no form yet. */
  let rest = 0

  const writeRest = (end: number) => {
    if (end > rest) forms.push({ type: 'text', at: rest, text: text.slice(rest, end) })
    rest = end
  }
  const open = (at: number, length: number): Opening => {
    writeRest(at)
    return { at, length, place: forms.length }
  }
  /** Takes what stands behind the opening. What was opened in there and is open still has become text. */
  const close = ({ at, length, place }: Opening, end: number): InlineForm[] => {
    writeRest(end)
    for (const [mark, inner] of marks) if (inner.place >= place) marks.delete(mark)
    while (brackets.length > 0 && brackets.at(-1)!.place >= place) brackets.pop()
    return joinTexts(forms.splice(place), text, at + length)
  }
  const closeMark = (mark: InlineMark, at: number, length: number) => {
    const opening = marks.get(mark)!
    const content = close(opening, at)
    forms.push({ type: mark, at: opening.at, content })
    rest = at + length
  }

  const readStars = (at: number, length: number) => {
    const isAlone = length === 1
    const canClose = isFilled(text[at - 1]) && !(isAlone && LETTER.test(text[at + 1] ?? ''))
    const canOpen = isFilled(text[at + length]) && !(isAlone && LETTER.test(text[at - 1] ?? ''))
    const end = at + length
    let left = length
    while (canClose && left > 0) {
      const strong = left >= 2 ? marks.get('strong') : undefined
      const emphasis = left % 2 === 1 ? marks.get('emphasis') : undefined
      if (!strong && !emphasis) break
      const isStrong = (strong?.place ?? -1) > (emphasis?.place ?? -1)
      closeMark(isStrong ? 'strong' : 'emphasis', end - left, isStrong ? 2 : 1)
      left -= isStrong ? 2 : 1
    }
    if (!canOpen || left > 3) return
    if (left % 2 === 1) marks.set('emphasis', open(end - left, 1))
    if (left >= 2) marks.set('strong', open(end - 2, 2))
  }

  const token = new RegExp(TOKEN)
  for (let found = token.exec(text); found; found = token.exec(text)) {
    const [{ length }, code, card, target] = found
    const at = found.index
    if (code || card) {
      writeRest(at)
      forms.push(code ? { type: 'code', at, text: code } : { type: 'card', at, text: card! })
      rest = at + length
    } else if (text[at] === '*') {
      readStars(at, length)
    } else if (text[at] === '~') {
      if (length !== 2) continue
      if (marks.has('strike') && isFilled(text[at - 1])) closeMark('strike', at, 2)
      else if (isFilled(text[at + 2])) marks.set('strike', open(at, 2))
    } else if (text[at] === '[') {
      if (at < lastEnd) brackets.push(open(at, 1))
    } else if (text[at] === ']') {
      const opening = brackets.pop()
      const end = target && opening && at + length < lastEnd ? text.indexOf(')', at) : -1
      if (!opening || opening.at + 1 === at || end <= at + length) continue
      const content = close(opening, at)
      forms.push({ type: 'link', at: opening.at, target: text.slice(at + length, end), content })
      // A link can't lie in another, so no bracket that is open may become one.
      brackets.length = 0
      rest = end + 1
      token.lastIndex = rest
    }
  }
  writeRest(text.length)
  return joinTexts(forms, text, 0)
}

function isFilled(character: string | undefined): boolean {
  return character !== undefined && /\S/.test(character)
}

/** Texts that follow one another become one. What stands before `start` goes: it was the mark. */
function joinTexts(forms: readonly InlineForm[], source: string, start: number): InlineForm[] {
  const joined: InlineForm[] = []
  let place = 0
  while (place < forms.length) {
    const first = forms[place]!
    let last = first
    place += 1
    if (first.type === 'text') while (forms[place]?.type === 'text') last = forms[place++]!
    if (last.type !== 'text') {
      joined.push(last)
      continue
    }
    const at = Math.max(first.at, start)
    const text = source.slice(at, last.at + last.text.length)
    if (text) joined.push({ type: 'text', at, text })
  }
  return joined
}
