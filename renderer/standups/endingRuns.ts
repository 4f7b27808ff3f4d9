/** What is still to come of a run whose meeting is over. Neither fails. */
interface RunEnding {
  transcript: Promise<unknown>
  notes: Promise<unknown>
}

const endings = new Map<string, RunEnding>()

/** Remembers it for as long as it lasts, so that whoever opens the run can wait for it. */
export function keepEnding(runId: string, ending: RunEnding): void {
  endings.set(runId, ending)
  void ending.notes.then(() => endings.delete(runId))
}

export function findEnding(runId: string): RunEnding | undefined {
  return endings.get(runId)
}
