/*
 * Sends a finished event stream in one write, event by event, or byte by byte.
 */
import type { ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { Reply } from '../support/site/interceptions'
import type { Gateway } from './gateway'

const WORD_MS = 25

/** Writes the events of a reply at the gateway's pace, until the caller has gone. */
export async function sendStream(
  response: ServerResponse,
  { headers, body }: Reply,
  pace: Gateway['pace'],
): Promise<void> {
  response.writeHead(200, headers)
  for (const piece of inPieces(String(body), pace)) {
    if (response.destroyed) return
    // Waiting for the callback keeps the pieces apart. It also runs, with an error, when the write
    // fails, so nothing is thrown here and the next round returns.
    await new Promise(resolve => response.write(piece, resolve))
    if (pace === 'words') await wait(WORD_MS)
  }
  response.end()
}

function inPieces(events: string, pace: Gateway['pace']): (string | Uint8Array)[] {
  if (pace === 'bytes') return Array.from(Buffer.from(events), byte => Uint8Array.of(byte))
  // The lookbehind leaves the blank line with the event that it ends.
  return pace === 'words' ? events.split(/(?<=\n\n)/) : [events]
}
