const CONTEXT_NOTES_MAX_CHARS = 16_384

/** The notes as they are kept. `advice` says what to do about notes that are too long. */
export function checkNotes(markdown: string, advice: string): string {
  const notes = markdown.trim()
  if (!notes) throw new Error('markdown must be a non-empty string.')
  if (notes.length > CONTEXT_NOTES_MAX_CHARS)
    throw new Error(
      `Notes are too long (${notes.length} chars; max ${CONTEXT_NOTES_MAX_CHARS}). Previous notes were kept — ${advice}`,
    )
  return notes
}
