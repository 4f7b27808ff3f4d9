import type { ReceivedRequest, ServedSite } from '../support/site/serveSite'

export type AskedRequest = ReceivedRequest

export interface Voice {
  voice_id: string
  name: string
  category: string
  preview_url: string | null
}

/**
 * ElevenLabs, Deepgram and AssemblyAI at one address: no path belongs to two of them. A live session counts as one
 * request.
 */
export interface SpeechServices extends ServedSite<AskedRequest> {
  /** The settings that lead the application here, with keys of its own. */
  env: Record<string, string>
  apiKey: string
  voices: Voice[]
  /** The MP3 file for a text; silence, unless something else is given. */
  speak(text: string): Buffer
  /** What people speak. AssemblyAI writes nonsense for anything but English, unless it is asked to find out. */
  language: 'en' | 'de' | 'fi'
  /** ElevenLabs refuses a wrong key in several ways. */
  wrongKeyStatus: 400 | 401
  /** AssemblyAI ends a session with its last sentence as it has guessed it so far. */
  leavesLastOpen: boolean
  /** How long Deepgram waits for sound. */
  patienceMs: number
  /** How many sockets are open. */
  listening: number
  /** Breaks every live session off. */
  hangUp(): void
}
