import { type ChatMessage, chatBody } from './chat'
import { AnswerFiltered, brokenOff } from './gatewayReply'
import { postToOpenRouter } from './postToOpenRouter'
import { withinCredits } from './withinCredits'

export interface AudioRequest {
  /** The id of a model that understands speech. */
  model: string
  audioBase64: string
  /** The format of the audio, such as "wav". */
  format: string
}

interface Transcription {
  /** What was said. It ends with a note on what is missing, if anything is. */
  text: string
  /** Why the end of the text is missing, if it is. */
  trouble?: Error
}

/** Models make something up for a quiet room unless they have a word for silence. */
const NOBODY_SPOKE = 'NO_SPEECH'
const IS_NOBODY_SPOKE = new RegExp(`^\\W*${NOBODY_SPOKE}\\W*$`, 'i')

const INSTRUCTION = `You are a verbatim transcriber. Write down exactly what is said in the audio, and nothing else: no introduction, no labels, no commentary. When nobody speaks, or no speech can be understood, answer with the one word ${NOBODY_SPOKE}.`

const MAX_TOKENS = 4000
const MORE_TOKENS = 16_000

export async function transcribeAudioViaOpenRouter(
  apiKey: string,
  audio: AudioRequest,
): Promise<Transcription> {
  let choice = await listen(apiKey, audio, MAX_TOKENS)
  if (choice.finish_reason === 'length') choice = await listen(apiKey, audio, MORE_TOKENS).catch(() => choice)
  const said = choice.message?.content?.trim() ?? ''
  const text = IS_NOBODY_SPOKE.test(said) ? '' : said
  const trouble = findTrouble(choice)
  if (!trouble) return { text }
  if (!text) throw trouble
  return { text: `${text} [The rest is missing: ${trouble.message}]`, trouble }
}

interface Choice {
  message?: { content?: string | null; refusal?: string | null }
  finish_reason?: string | null
  error?: { message?: string }
}

async function listen(
  apiKey: string,
  { model, audioBase64, format }: AudioRequest,
  maxTokens: number,
): Promise<Choice> {
  const messages: ChatMessage[] = [
    { role: 'system', content: INSTRUCTION },
    {
      role: 'user',
      content: [
        { type: 'text', text: 'Transcribe this audio.' },
        { type: 'input_audio', input_audio: { data: audioBase64, format } },
      ],
    },
  ]
  const { choices } = await withinCredits(maxTokens, affordable =>
    postToOpenRouter<{ choices?: Choice[] }>(apiKey, {
      path: '/chat/completions',
      body: chatBody({ model, messages, maxTokens: affordable }),
      isLarge: true,
      pauseMs: 180_000,
    }),
  )
  if (!choices?.[0]) throw new Error('OpenRouter returned an empty response.')
  return choices[0]
}

/** Services end an answer for many reasons; only these mean that there was more to come. */
function findTrouble({ message, finish_reason, error }: Choice): Error | undefined {
  if (message?.refusal) return new AnswerFiltered(message.refusal)
  if (finish_reason === 'content_filter') return new AnswerFiltered()
  if (finish_reason === 'error' || error) return brokenOff(error?.message)
  if (finish_reason === 'length') return new Error("The model's answer became too long.")
  return undefined
}
