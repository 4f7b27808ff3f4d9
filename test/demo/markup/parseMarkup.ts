/** A stretch of text in one format. A person stands for a mention. */
export interface Piece {
  text: string
  bold?: boolean
  italic?: boolean
  code?: boolean
  link?: string
  /**
   * The id of somebody in people. The text of such a piece is empty, so whoever writes it out has
   * to look up the name.
   */
  person?: string
}

export interface Item {
  pieces: Piece[]
  /**
   * Set on tasks only, as true or false. On bullets and numbers it is left out.
   */
  done?: boolean
  /**
   * The deeper list that follows this item, which may be of another kind than the list around it.
   */
  list?: List
}

export interface List {
  kind: 'bullets' | 'numbers' | 'tasks'
  items: Item[]
}

/**
 * Kinds tell the members apart. List brings three of them, so a switch that handles all the others
 * has just List left for its default branch. The rows of a table nest as rows, then cells, then
 * the pieces of one cell.
 */
export type Block =
  | { kind: 'paragraph'; pieces: Piece[] }
  | { kind: 'heading'; level: number; pieces: Piece[] }
  | { kind: 'quote'; pieces: Piece[] }
  | { kind: 'panel'; tone: string; pieces: Piece[] }
  | { kind: 'code'; language: string; text: string }
  | { kind: 'table'; rows: Piece[][][] }
  | { kind: 'image'; alt: string; width: number; height: number }
  | { kind: 'rule' }
  | List

/**
 * The groups are, in order, bold, italic, code, label, link and person, and readPieces takes them
 * apart by position, so a new group has to be added in both places. The checks for word characters
 * around the underscore keep a name like moved_from as plain text, and the one before the at sign
 * keeps an e-mail address from becoming a mention.
 */
const PIECE = /\*\*(.+?)\*\*|(?<!\w)_(.+?)_(?!\w)|~(.+?)~|\[(.+?)\]\((.+?)\)|(?<!\w)@([a-z]+)/g
/**
 * The task marker has to be tried before the bare dash. Otherwise "- [ ] Lunch" would be a bullet
 * with the text "[ ] Lunch".
 */
const ITEM = /^( *)(- \[[ x]\]|-|\d+\.) (.*)$/
/**
 * What ends a running text even without a blank line before it. A block that gets a new opening
 * sign in readBlock needs it here too, or a paragraph right above would swallow it.
 */
const STARTS = /^(#{1,4} |~~~|---$|\||!|> | *(?:-|\d+\.) )/

/**
 * Walks through the matches and copies the plain text between them. The inside of bold, italic and
 * a label is read again with the format found so far, so "a _b_" within bold gives a bold "a " and
 * a "b" that is bold and italic. Code isn't read again, and its signs stay as they are. Since
 * matchAll works on a copy of the expression, these nested calls don't disturb each other's
 * position.
 */
function readPieces(text: string, format: Partial<Piece> = {}): Piece[] {
  const pieces: Piece[] = []
  // Adds the text from the end of the last match up to the given place, and nothing if the two
  // touch. So no piece has an empty text except a mention, and an empty string gives no pieces.
  const plain = (end: number) => end > at && pieces.push({ ...format, text: text.slice(at, end) })
  let at = 0
  for (const found of text.matchAll(PIECE)) {
    const [whole, bold, italic, code, label, link, person] = found
    plain(found.index)
    at = found.index + whole.length
    if (bold) pieces.push(...readPieces(bold, { ...format, bold: true }))
    else if (italic) pieces.push(...readPieces(italic, { ...format, italic: true }))
    else if (label) pieces.push(...readPieces(label, { ...format, link }))
    else if (code) pieces.push({ ...format, text: code, code: true })
    else pieces.push({ ...format, text: '', person })
  }
  plain(text.length)
  return pieces
}

/**
 * Takes its lines off the front of the shared array, so the caller goes on where the list ended.
 * The first line must be an item indented by exactly the given depth, and both callers see to
 * that. It stops before a blank line, before other text, and before an item that is indented less,
 * which belongs to a list further out.
 */
function readList(lines: string[], depth: number): List {
  const items: Item[] = []
  let kind: List['kind'] = 'bullets'
  while (lines.length) {
    // A line that is no item leaves all three at their empty defaults, and the empty marker ends
    // the loop.
    const [, blanks = '', marker = '', text = ''] = ITEM.exec(lines[0]!) ?? []
    if (!marker || blanks.length < depth) break
    if (blanks.length > depth) {
      // There is an item to attach to, because the first line of a list has the list's own depth.
      // The nested call takes at least the line seen here, so the loop moves on.
      items.at(-1)!.list = readList(lines, blanks.length)
      continue
    }
    lines.shift()
    const parts = [text]
    // An indented line that isn't an item continues the one above, and is joined to it with a
    // blank. Lines come without trailing blanks, so an empty line never counts as indented.
    while (lines[0]?.startsWith(' ') && !ITEM.test(lines[0])) parts.push(lines.shift()!.trim())
    // Decided anew for each item, so the list ends up with the kind of its last one. The number
    // itself is dropped: "3." only says that the list is numbered.
    kind = marker === '-' ? 'bullets' : marker.startsWith('-') ? 'tasks' : 'numbers'
    items.push({
      pieces: readPieces(parts.join(' ')),
      ...(kind === 'tasks' ? { done: marker.includes('x') } : {}),
    })
  }
  return { kind, items }
}

/**
 * Drops the outer bars and splits at the inner ones, so "| a | | b |" gives three cells, the
 * middle one without pieces. A bar always separates, even inside code.
 */
function readRow(line: string): Piece[][] {
  return line
    .slice(1, line.lastIndexOf('|'))
    .split('|')
    .map(cell => readPieces(cell.trim()))
}

/**
 * Takes one block off the front of the array. The first line must not be empty. It is removed
 * whatever it holds, so each call makes progress, and a line that fits no other form begins a
 * paragraph.
 */
function readBlock(lines: string[]): Block {
  const line = lines.shift()!
  const takeWhile = (belongs: (next: string) => boolean) => {
    const taken: string[] = []
    while (lines.length && belongs(lines[0]!)) taken.push(lines.shift()!)
    return taken
  }
  // Joins the first line with those that follow, up to a blank line or the start of another block.
  // That is how paragraphs, panels and quotes can be broken over several lines.
  const running = (first: string) =>
    readPieces([first, ...takeWhile(next => !!next && !STARTS.test(next))].join(' '))

  const [, marks, title] = /^(#{1,4}) (.+)$/.exec(line) ?? []
  if (marks) return { kind: 'heading', level: marks.length, pieces: readPieces(title!) }
  if (line === '---') return { kind: 'rule' }
  if (line.startsWith('~~~')) {
    // Everything up to the closing fence is kept line by line, with blank lines and signs that
    // would start a block elsewhere.
    const text = takeWhile(next => next !== '~~~').join('\n')
    // Removes the closing fence, which would otherwise open a second code block. At the end of the
    // text this does nothing.
    lines.shift()
    return { kind: 'code', language: line.slice(3), text }
  }
  if (line.startsWith('|')) {
    return { kind: 'table', rows: [line, ...takeWhile(next => next.startsWith('|'))].map(readRow) }
  }
  const [, alt, width, height] = /^!\[(.+)\]\((\d+)x(\d+)\)$/.exec(line) ?? []
  if (alt) return { kind: 'image', alt, width: Number(width), height: Number(height) }
  const [, tone, said] = /^!(info|note|tip|warning) (.+)$/.exec(line) ?? []
  if (tone) return { kind: 'panel', tone, pieces: running(said!) }
  if (line.startsWith('> ')) return { kind: 'quote', pieces: running(line.slice(2)) }
  if (ITEM.test(line)) {
    // The list wants to read its first item itself, so the line goes back to the front.
    lines.unshift(line)
    return readList(lines, line.length - line.trimStart().length)
  }
  return { kind: 'paragraph', pieces: running(line) }
}

/**
 * The shorthand in which the demo's texts are written: markdown, with "~" in place of the backtick, "@name" for
 * people, "!warning" before a panel, and lines that may be indented and broken like the code around them.
 */
export function parseMarkup(text: string): Block[] {
  const lines = text.replace(/^\n+/, '').trimEnd().split('\n')
  // The margin is the smallest indentation of any line with text. With lines indented by 6, 6 and
  // 8, it is 6, and the last keeps 2 blanks and so its place in a nested list. Without any text
  // the minimum is Infinity, the slices are empty, and the result is an empty array.
  const depth = Math.min(
    ...lines.filter(line => line.trim()).map(line => line.length - line.trimStart().length),
  )
  // Trimming the end turns lines of mere blanks into empty strings, and the loop below, readBlock
  // and readList rely on that to see where a block ends.
  const left = lines.map(line => line.slice(depth).trimEnd())
  const blocks: Block[] = []
  while (left.length) {
    if (left[0]) blocks.push(readBlock(left))
    else left.shift()
  }
  return blocks
}
