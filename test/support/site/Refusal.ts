/** Ends a call with an error answer. The reason is for whoever reads the list of requests. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly body: unknown,
    reason?: string,
    readonly headers: Record<string, string> = {},
  ) {
    super(reason ?? JSON.stringify(body))
  }
}
