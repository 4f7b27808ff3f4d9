/** Words that mean nearly the same, as far as the tests and the demo need them. */
const MEANINGS = [
  'login signin sign authentication password credentials session badge',
  'slow latency performance speed fast lag timeout delay late',
  'crash error failure failing broken bug exception outage incident freeze',
  'invoice billing payment charge refund price pricing money paid pay card',
  'notify notification alert email mail message reminder',
  'deploy release rollout ship rollback version',
  'phone mobile handset handheld scanner ios android',
  'timetable schedule departure sailing calendar crossing',
  'customer passenger traveller user client guest',
  'booking reservation seat cabin place',
  'car vehicle truck camper plate',
].map(words => words.split(' ').map(stem))

const EMPTY = new Set(
  'the and for with from that this are was were has have not but its you your our'.split(' '),
)

/** The same word for all that mean nearly the same; nothing for words without a meaning of their own. */
export function meaningOf(word: string): string | undefined {
  if (EMPTY.has(word)) return undefined
  const root = stem(word)
  return MEANINGS.find(words => words.includes(root))?.[0] ?? root
}

function stem(word: string): string {
  return word.length > 4 ? word.replace(/(ing|ed|es|s|e)$/, '') : word
}
