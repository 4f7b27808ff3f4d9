const JIRA_KEY_PATTERN = /\b([A-Z][A-Z0-9]+-\d+)\b/g

export interface ParsedKey {
  key: string
  confidence: number
}

/** A key in the title says more than one in the text below it. */
export function parseJiraKeysFromCommitMessage(title: string, message: string): ParsedKey[] {
  return parseKeys([
    [title, 0.9],
    [message, 0.65],
  ])
}

/** Whoever names a branch after a ticket writes the key in any case, and as often "_" behind it as "-". */
export const BRANCH_CONFIDENCE = 0.95

export function parseJiraKeysFromMergeRequest(
  sourceBranch: string,
  title: string,
  description: string,
): ParsedKey[] {
  return parseKeys([
    [sourceBranch.toUpperCase().replaceAll(/(?<=-\d+)_/g, ' '), BRANCH_CONFIDENCE],
    [title, 0.9],
    [description, 0.65],
  ])
}

/** Each key once, with the confidence of the first text that names it. */
function parseKeys(texts: [text: string, confidence: number][]): ParsedKey[] {
  const found = new Map<string, number>()
  for (const [text, confidence] of texts)
    for (const [key] of text.matchAll(JIRA_KEY_PATTERN)) if (!found.has(key)) found.set(key, confidence)
  return Array.from(found, ([key, confidence]) => ({ key, confidence }))
}

/** Without `strict`, all of them. */
export function filterParsedKeysToKnown(
  parsed: readonly ParsedKey[],
  knownKeys: ReadonlySet<string>,
  strict: boolean,
): ParsedKey[] {
  return parsed.filter(({ key }) => !strict || knownKeys.has(key))
}
