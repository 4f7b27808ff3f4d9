/** What was done for one ticket: some commits, and in each what became of the files. */
export interface Work {
  /** The ticket's key; "start" for what was there before. */
  ticket: string
  /** Its merge request is open to this day, whatever the ticket says. */
  isOpen: boolean
  commits: { title: string; text: string; changes: Change[] }[]
}

type Change =
  | { kind: 'add'; path: string; content: string }
  | { kind: 'edit'; path: string; find: string; replace: string }

/**
 * Code is written down as plain text, so that no character of it needs escaping. Lines that begin with "@" say what
 * follows: `@ticket KEY` (and `open`, if it was never merged), `@commit Title` with the rest of its message,
 * `@add path` with the content, and `@edit path` with the lines to look for, `@with`, and what takes their place.
 */
export function readWork(text: string): Work[] {
  const works: Work[] = []
  for (const block of text.split(/^(?=@(?:ticket|commit|add|edit|with)\b)/m).filter(Boolean)) {
    const [, word, value = ''] = /^@(\w+) ?(.*)/.exec(block)!
    const body = block.slice(block.indexOf('\n') + 1)
    const commit = works.at(-1)?.commits.at(-1)
    if (word === 'ticket') {
      const [ticket = '', state] = value.split(' ')
      works.push({ ticket, isOpen: state === 'open', commits: [] })
    }
    if (word === 'commit') works.at(-1)!.commits.push({ title: value, text: body.trim(), changes: [] })
    if (word === 'add') commit!.changes.push({ kind: 'add', path: value, content: `${body.trimEnd()}\n` })
    if (word === 'edit') commit!.changes.push({ kind: 'edit', path: value, find: body, replace: '' })
    if (word === 'with') Object.assign(commit!.changes.at(-1)!, { replace: body })
  }
  return works
}

/** The files after a commit, and those of them that it touched. */
export function applyChanges(files: Map<string, string>, changes: readonly Change[]): Record<string, string> {
  const touched: Record<string, string> = {}
  for (const change of changes) {
    const { path } = change
    const known = files.get(path) ?? ''
    if (change.kind === 'edit' && !known.includes(withoutEnd(change.find)))
      throw new Error(`${path} of the demo has no such lines:\n${change.find}`)
    const content =
      change.kind === 'add'
        ? change.content
        : known.replace(withoutEnd(change.find), () => withoutEnd(change.replace))
    files.set(path, content)
    touched[path] = content
  }
  return touched
}

/** Takes away the empty lines that may stand before the next "@". */
const withoutEnd = (lines: string) => lines.replace(/\n+$/, '')
