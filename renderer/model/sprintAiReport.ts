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

/** A service that is connected again gives its sprints new ids, which begin with the connection's. */
export function moveSprintAiReports(formerConnectionId: string, connectionId: string): void {
  const former = sprintAiReportKey(`${formerConnectionId}:`)
  try {
    for (const key of Object.keys(localStorage).filter(each => each.startsWith(former))) {
      const report = localStorage.getItem(key)
      // First, so that there is room for it in a full storage too.
      localStorage.removeItem(key)
      if (report) saveSprintAiReport(`${connectionId}:${key.slice(former.length)}`, report)
    }
  } catch {}
}
