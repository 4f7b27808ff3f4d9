/**
 * Work that goes on when the screen that began it is left, kept by the id of the record that it is done for. Whoever
 * opens the record meanwhile finds the work here and waits for it, instead of beginning it again.
 */
export class OngoingWork<Result> {
  private readonly running = new Map<string, Promise<Result>>()

  /** Keeps the work until it ends, whether it succeeds or fails. */
  keep(recordId: string, work: Promise<Result>): void {
    this.running.set(recordId, work)
    const forget = () => this.running.delete(recordId)
    work.then(forget, forget)
  }

  find(recordId: string): Promise<Result> | undefined {
    return this.running.get(recordId)
  }
}
