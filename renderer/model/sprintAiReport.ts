const KEY_PREFIX = 'quartzmill:sprint-ai-report:'

export function sprintAiReportKey(sprintId: string): string {
  return `${KEY_PREFIX}${sprintId}`
}

export function loadSprintAiReport(sprintId: string): string | undefined {
  try {
    return localStorage.getItem(sprintAiReportKey(sprintId)) ?? undefined
  } catch {
    return undefined
  }
}

/** The report is on screen already: when the storage is full or locked, it only isn't kept. */
export function saveSprintAiReport(sprintId: string, markdown: string): void {
  try {
    localStorage.setItem(sprintAiReportKey(sprintId), markdown)
  } catch {}
}
