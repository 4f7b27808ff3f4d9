import { hearTones, readWav } from '../speech/tones'
import type { Reaction } from '../support/site/interceptions'
import type { AskedRequest, Script } from './gateway'

const WORD_FOR_SILENCE = /\b[A-Z]+_[A-Z]+\b/

/** What a model hears in silence, and in the noise of a quiet room unless it was given a word for that. */
export function makeUpTalk(invented: string): Script {
  return ({ messages }) => {
    const parts = messages.flatMap(({ content }) => (Array.isArray(content) ? content : []))
    const data = parts.find(({ input_audio }) => input_audio)?.input_audio?.data
    if (!data) return undefined
    const samples = readWav(Buffer.from(data, 'base64'))
    if (hearTones(samples).heard.length > 0) return undefined
    const [word] = WORD_FOR_SILENCE.exec(String(messages[0]?.content)) ?? []
    return word && samples.some(sample => sample !== 0) ? `${word}.` : invented
  }
}

interface Choice {
  message: { content: string | null }
  finish_reason: string
  error?: { code: number; message: string }
}

/** Ends an answer after so many words, as a filter does, or a model that fails in the middle. */
export function breakOff(finish_reason: string, words: number, message?: string): Reaction<AskedRequest> {
  return (_, answer) => {
    const reply = answer()
    const { choices } = reply.body as { choices: [Choice] }
    const [choice] = choices
    choice.message.content = (choice.message.content ?? '').split(' ').slice(0, words).join(' ')
    choice.finish_reason = finish_reason
    if (message) choice.error = { code: 502, message }
    return reply
  }
}
