/*
 * Searches tickets, docs and commits by meaning and by words. The trimmed query goes to
 * runSemanticSearch with the turn's ticket scope, and the results are reduced to the fields the
 * model needs. When the vector index wasn't used, a note says that only words were matched.
 */
import { runSemanticSearch } from '../semantic/runSemanticSearch'
import { limit, requiredText, texts } from './parameters'
import { defineTool } from './tool'

const WORDS_ONLY =
  "Semantic index unavailable or empty — results are keyword matches only. Suggest running 'Build Semantic Index' from the command palette."

export const semanticSearch = defineTool({
  name: 'semantic_search',
  description:
    "Find tickets, docs, and commits related to a concept even when the wording differs (e.g. 'rate limiting' also finds 'throttle API calls'). Merges semantic (vector) and keyword matches. Use this before drafting tickets to find prior art, and whenever plain keyword search comes up empty.",
  parameters: {
    query: requiredText('Concept or question to search for.'),
    sources: texts(
      ['tickets', 'docs', 'commits'],
      'Restrict to specific sources; defaults to all. Commits are keyword-matched only.',
    ),
    limit: limit(20, 10),
  },
  async run({ query, sources, limit }, { context: { ticketScope } }) {
    if (!query.trim()) throw new Error('query must be a non-empty string.')
    // The list of sources is empty when the model names none, or none that is known.
    const search = { query: query.trim(), sources, limit, ticketScope }
    const { results, usedVectorIndex } = await runSemanticSearch(search)
    return {
      results: results.map(({ type, id, key, title, score, snippet }) => {
        // Scores keep four decimals: 0.873456 becomes 8,734.56, is rounded to 8,735 and ends as
        // 0.8735.
        return { type, id, key, title, score: Math.round(score * 10_000) / 10_000, snippet }
      }),
      usedVectorIndex,
      note: usedVectorIndex ? undefined : WORDS_ONLY,
    }
  },
})
