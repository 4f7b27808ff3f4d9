import type { z } from 'zod'
import type { AppWindow } from '../../../platform'
import type { Request } from '../../../shared/request'

/** One handler for each entry of a table; a missing, surplus or wrongly typed one does not compile. */
export type Handlers<Requests extends Record<string, Request>> = {
  [Key in keyof Requests]: (
    input: z.output<Requests[Key]['input']>,
    caller: AppWindow,
  ) => z.input<Requests[Key]['reply']> | Promise<z.input<Requests[Key]['reply']>>
}
