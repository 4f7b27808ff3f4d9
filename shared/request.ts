import { z } from 'zod'

/** The arguments of a bridge method that hands its input record on as it is. */
type RecordArguments<Input extends z.ZodType> = [z.input<Input>] extends [undefined]
  ? []
  : undefined extends z.input<Input>
    ? [input?: z.input<Input>]
    : [input: z.input<Input>]

/**
 * One channel of the contract: its name, the bridge method that the page calls it by, and the records that
 * both processes check. `send` turns the method's arguments into the input record.
 */
export interface Request<
  Method extends string | undefined = string | undefined,
  Input extends z.ZodType = z.ZodType,
  Reply extends z.ZodType = z.ZodType,
  Arguments extends unknown[] = never[],
> {
  channel: string
  method: Method
  input: Input
  reply: Reply
  send: (...args: Arguments) => unknown
  /** The back end checks the reply as well, so that a wrong one fails there. */
  checksReply?: true
}

export function request<
  const Method extends string | undefined,
  Input extends z.ZodType,
  Reply extends z.ZodType,
  Arguments extends unknown[] = RecordArguments<Input>,
>(
  channel: string,
  method: Method,
  input: Input,
  reply: Reply,
  send: (...args: Arguments) => z.input<Input> = (...args) => args[0] as z.input<Input>,
): Request<Method, Input, Reply, Arguments> {
  return { channel, method, input, reply, send }
}

export function checked<Entry extends Request>(entry: Entry): Entry {
  return { ...entry, checksReply: true }
}

/** One stream of events that the back end pushes to the page. */
export interface PushedEvent<Method extends string = string, Payload extends z.ZodType = z.ZodType> {
  channel: string
  method: Method
  payload: Payload
}

export function pushedEvent<const Method extends string, Payload extends z.ZodType>(
  channel: string,
  method: Method,
  payload: Payload,
): PushedEvent<Method, Payload> {
  return { channel, method, payload }
}

/** What `window.quartzMill` offers for a table of requests and events: one method an entry. */
export type BridgeMethods<Requests, Events> = {
  [Key in keyof Requests as Requests[Key] extends Request<infer Method extends string>
    ? Method
    : never]: Requests[Key] extends Request<string, z.ZodType, infer Reply, infer Arguments>
    ? (...args: Arguments) => Promise<z.output<Reply>>
    : never
} & {
  [Key in keyof Events as Events[Key] extends PushedEvent<infer Method>
    ? Method
    : never]: Events[Key] extends PushedEvent<string, infer Payload>
    ? (listener: (payload: z.output<Payload>) => void) => () => void
    : never
}

/** What travels for a request. */
export const sentRequestSchema = z.object({
  /** The workspace that the page showed when it asked. Absent until the page shows one. */
  workspaceId: z.string().optional(),
  input: z.unknown(),
})
export type SentRequest = z.output<typeof sentRequestSchema>

/** A request belongs to the workspace that the page shows when it is made, whichever is shown when it arrives. */
export type WorkspaceBridge<Methods> = Methods & {
  /**
   * The same bridge for one workspace, whichever the page shows by then: for what is still to be saved after a switch,
   * or asked ahead of one. Without an id it stays with the workspace that is shown now, which keeps several requests
   * for one thing together.
   */
  inWorkspace(workspaceId?: string): WorkspaceBridge<Methods>
  /** Tells that the page shows this workspace from now on. */
  showsWorkspace(workspaceId: string): void
}
