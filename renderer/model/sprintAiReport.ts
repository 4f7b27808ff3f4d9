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

/** When the storage is full or locked, the report isn't kept. Nobody is told, since it is on the screen. */
export function saveSprintAiReport(sprintId: string, markdown: string): void {
  try {
    localStorage.setItem(sprintAiReportKey(sprintId), markdown)
  } catch {}
}

const keysOf = (connectionId: string) =>
  Object.keys(localStorage).filter(key => key.startsWith(sprintAiReportKey(`${connectionId}:`)))

/** Keeps the reports of a service that is connected anew: the ids of its sprints begin with the connection's. */
export function moveSprintAiReports(formerConnectionId: string, connectionId: string): void {
  try {
    for (const key of keysOf(formerConnectionId)) {
      const report = localStorage.getItem(key)
      // The old entry goes first, so that a full storage has room for the new one.
      localStorage.removeItem(key)
      const sprint = key.slice(sprintAiReportKey(formerConnectionId).length)
      if (report) saveSprintAiReport(connectionId + sprint, report)
    }
  } catch {}
}

/** Deletes the reports on a service's sprints when its workspace is deleted. */
export function forgetSprintAiReports(connectionId: string): void {
  try {
    for (const key of keysOf(connectionId)) localStorage.removeItem(key)
  } catch {}
}
