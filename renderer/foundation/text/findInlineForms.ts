/**
 * Strong text, emphasis, code and links, from left to right. Where one bracket begins no link, neither does any other
 * before the same "]": were each tried by itself, a text full of them would hold up the page for seconds.
 */
export function* findInlineForms(text: string): Generator<RegExpExecArray> {
  const form = /\*\*(?<strong>[^*]+)\*\*|\*(?<emphasis>[^*]+)\*|`(?<code>[^`]+)`|\[/g
  const link = /\[(?<label>[^\]]+)\]\((?<target>[^)]+)\)/y
  const lastEnd = text.lastIndexOf(')')
  let nextCandidate = 0
  for (let found = form.exec(text); found; found = form.exec(text)) {
    if (found[0] !== '[') {
      yield found
      continue
    }
    if (found.index < nextCandidate || found.index > lastEnd) continue
    link.lastIndex = found.index
    const whole = link.exec(text)
    if (whole) {
      yield whole
      form.lastIndex = link.lastIndex
    } else {
      const closing = text.indexOf(']', found.index)
      nextCandidate = closing < 0 ? text.length : closing
    }
  }
}
