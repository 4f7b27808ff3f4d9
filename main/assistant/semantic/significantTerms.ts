const DUPLICATE_STOPWORDS = new Set(
  'the and for with from that this when should will into over under add make support new api'.split(' '),
)

/** The words of a title that tell most of what it is about. */
export function significantTerms(title: string, count = 4): string[] {
  const terms = title
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(term => term.length >= 4 && !DUPLICATE_STOPWORDS.has(term))
  return [...new Set(terms)].slice(0, count)
}
