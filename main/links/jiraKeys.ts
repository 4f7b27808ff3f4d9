const JIRA_KEY_PATTERN = /\b([A-Z][A-Z0-9]+-\d+)\b/g

export interface ParsedKey {
  key: string
  confidence: number
}

/** Whoever names a branch after a ticket works on that ticket. */
export const BRANCH_CONFIDENCE = 0.95
/** A key in the title says more than one in the text below it. */
const TITLE_CONFIDENCE = 0.9
const TEXT_CONFIDENCE = 0.65

export function parseJiraKeysFromCommitMessage(title: string, message: string): ParsedKey[] {
  return parseKeys([
    { text: title, confidence: TITLE_CONFIDENCE },
    { text: message, confidence: TEXT_CONFIDENCE },
  ])
}

export function parseJiraKeysFromMergeRequest(
  sourceBranch: string,
  title: string,
  description: string,
): ParsedKey[] {
  // People write the key of a branch in any case, and as often "_" behind it as "-".
  const branch = sourceBranch.toUpperCase().replaceAll(/(?<=-\d+)_/g, ' ')
  return parseKeys([
    { text: branch, confidence: BRANCH_CONFIDENCE },
    { text: title, confidence: TITLE_CONFIDENCE },
    { text: description, confidence: TEXT_CONFIDENCE },
  ])
}

/** Each key once, with the confidence of the first text that names it. */
function parseKeys(texts: { text: string; confidence: number }[]): ParsedKey[] {
  const found = new Map<string, number>()
  for (const { text, confidence } of texts)
    for (const [key] of text.matchAll(JIRA_KEY_PATTERN)) if (!found.has(key)) found.set(key, confidence)
  return Array.from(found, ([key, confidence]) => ({ key, confidence }))
}

/** Where `strict` is true, only the keys of tickets that are known count; else all of them do. */
export function filterParsedKeysToKnown(
  parsed: readonly ParsedKey[],
  knownKeys: ReadonlySet<string>,
  strict: boolean,
): ParsedKey[] {
  return parsed.filter(({ key }) => !strict || knownKeys.has(key))
}
