import type { Matcher, Reaction } from '../support/site/interceptions'

export interface AskedRequest {
  method: string
  path: string
  query: Record<string, string>
  headers: Record<string, string | string[] | undefined>
  body: Buffer
}

export interface Voice {
  voice_id: string
  name: string
  category: string
  preview_url: string | null
}

/** ElevenLabs, Deepgram and AssemblyAI at one address: no path belongs to two of them. */
export interface SpeechServices {
  url: string
  /** The settings that lead the application here, with keys of its own. */
  env: Record<string, string>
  apiKey: string
  voices: Voice[]
  /** The MP3 file for a text; silence, unless something else is given. */
  speak(text: string): Buffer
  /** How long Deepgram waits for sound. */
  patienceMs: number
  /** Sockets that are open. */
  listening: number
  /** Every request so far, in the order of arrival; a live session counts as one. */
  requests: AskedRequest[]
  asked(matcher: Matcher<AskedRequest>): AskedRequest[]
  /** Answers matching requests in another way, the next `times` of them. Returns how to take it back. */
  on(matcher: Matcher<AskedRequest>, reaction: Reaction<AskedRequest>, times?: number): () => void
  /** Keeps matching requests waiting. `arrived` settles with the first. */
  hold(matcher: Matcher<AskedRequest>): { arrived: Promise<AskedRequest>; release(): void }
  /** Breaks every live session off. */
  hangUp(): void
  stop(): Promise<void>
}
