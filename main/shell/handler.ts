import type { z } from 'zod'
import type { AppWindow } from '../../platform'
import type { Request } from '../../shared/request'

/** One handler for each entry of a table; a missing, surplus or wrongly typed one does not compile. */
export type Handlers<Requests extends Record<string, Request>> = {
  [Key in keyof Requests]: (
    input: z.output<Requests[Key]['input']>,
    caller: AppWindow,
  ) => z.input<Requests[Key]['reply']> | Promise<z.input<Requests[Key]['reply']>>
}

/** Stands in for handlers that aren't there yet. `deed` completes "This version can't … yet." */
export function notBuiltYet<Requests extends Record<string, Request>>(
  requests: Requests,
  deed: string,
): Handlers<Requests> {
  const refuse = () => {
    throw new Error(`This version can't ${deed} yet.`)
  }
  return Object.fromEntries(Object.keys(requests).map(key => [key, refuse])) as never
}
