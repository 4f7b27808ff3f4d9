import type { z } from 'zod'
import { type AppWindow, openWindows } from '../../../platform'
import type { PushedEvent } from '../../../shared/request'

/** Tells every open window, or only those given. One that has gone misses it, which is no failure. */
export function pushEvent<Payload extends z.ZodType>(
  { channel }: PushedEvent<string, Payload>,
  payload: z.input<Payload>,
  windows: readonly AppWindow[] = openWindows(),
): void {
  for (const window of windows) window.send(channel, payload)
}
