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

const keysOf = (connectionId: string) =>
  Object.keys(localStorage).filter(key => key.startsWith(sprintAiReportKey(`${connectionId}:`)))

/** A service that is connected again gives its sprints new ids, which begin with the connection's. */
export function moveSprintAiReports(formerConnectionId: string, connectionId: string): void {
  try {
    for (const key of keysOf(formerConnectionId)) {
      const report = localStorage.getItem(key)
      // First, so that there is room for it in a full storage too.
      localStorage.removeItem(key)
      const sprint = key.slice(sprintAiReportKey(formerConnectionId).length)
      if (report) saveSprintAiReport(connectionId + sprint, report)
    }
  } catch {}
}

/** For the services of a workspace that was deleted. */
export function forgetSprintAiReports(connectionId: string): void {
  try {
    for (const key of keysOf(connectionId)) localStorage.removeItem(key)
  } catch {}
}
