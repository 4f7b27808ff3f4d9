/*
 * Describes spoken audio and the accounts behind it: the models on offer, the voices, the text to
 * be spoken and the audio that comes back, and the requests that connect and disconnect the speech
 * services. Each request pairs a channel and a method name with an input schema and a reply
 * schema. Connecting sends a pasted key and replies with one connection summary, while
 * disconnecting takes no input and replies with a list of summaries.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { connectionSummarySchema } from '../connections/connections'
import { noInput } from '../noInput'
import { pastedKeySchema } from '../pastedKey'
import { checked, request } from '../request'

/**
 * The list below repeats this id as a plain string, and no type ties the two together, so a change
 * to one needs a look at the other.
 */
export const defaultElevenLabsTextToSpeechModelId = 'eleven_v3'

/** In the order in which the page offers them. */
export const elevenLabsTextToSpeechModels = [
  { id: 'eleven_v3', name: 'Eleven v3' },
  { id: 'eleven_multilingual_v2', name: 'Eleven Multilingual v2' },
  { id: 'eleven_flash_v2_5', name: 'Eleven Flash v2.5' },
  { id: 'eleven_flash_v2', name: 'Eleven Flash v2' },
]

export const elevenLabsVoiceSchema = z.object({
  id: z.string(),
  name: z.string(),
  category: z.string().optional(),
  previewUrl: z.string().optional(),
  syncedAt: z.string().optional(),
})
export type ElevenLabsVoice = z.output<typeof elevenLabsVoiceSchema>

/**
 * `count` is a number of its own: the schema does not compare it with the length of `voices`.
 */
export const elevenLabsSyncVoicesResultSchema = z.object({
  voices: elevenLabsVoiceSchema.array(),
  count: z.int().min(0),
  syncedAt: z.string().optional(),
})

/**
 * The text is trimmed before its length is checked, so 5000 characters with a space on each side
 * pass, and a text of spaces alone is refused as empty. A model or format that is sent must still
 * hold something after trimming. One left out stays undefined, as no default is filled in here.
 */
export const elevenLabsTextToSpeechInputSchema = z.object({
  text: z.string().trim().check(characters(1, 5000)),
  voiceId: z.string().min(1),
  modelId: z.string().trim().min(1).optional(),
  outputFormat: z.string().trim().min(1).optional(),
})
export type ElevenLabsTextToSpeechInput = z.output<typeof elevenLabsTextToSpeechInputSchema>

export const elevenLabsTextToSpeechResultSchema = z.object({
  audioBase64: z.string(),
  mimeType: z.string(),
  outputFormat: z.string(),
})
export type ElevenLabsTextToSpeechResult = z.output<typeof elevenLabsTextToSpeechResultSchema>

export const elevenLabsConnectInputSchema = z.object({ apiKey: pastedKeySchema })
export const deepgramConnectInputSchema = z.object({ apiKey: pastedKeySchema })
export const assemblyAiConnectInputSchema = z.object({ apiKey: pastedKeySchema })

/**
 * Where voices come with the cloud account, the handler says so whatever key it was sent. So it gets the
 * input unchecked, and checks it with `elevenLabsConnectInputSchema` once a key of one's own is allowed.
 */
const uncheckedConnectInput: z.ZodType<unknown, z.input<typeof elevenLabsConnectInputSchema>> = z.custom<
  z.input<typeof elevenLabsConnectInputSchema>
>()

export const speechRequests = {
  elevenlabsConnect: request(
    'elevenlabs:connect',
    'connectElevenLabs',
    uncheckedConnectInput,
    connectionSummarySchema,
  ),
  elevenlabsDisconnect: request(
    'elevenlabs:disconnect',
    'disconnectElevenLabs',
    noInput,
    connectionSummarySchema.array(),
  ),
  elevenlabsListVoices: request(
    'elevenlabs:listVoices',
    'listElevenLabsVoices',
    noInput,
    elevenLabsVoiceSchema.array(),
  ),
  elevenlabsSyncVoices: checked(
    request('elevenlabs:syncVoices', 'syncElevenLabsVoices', noInput, elevenLabsSyncVoicesResultSchema),
  ),
  elevenlabsTextToSpeech: request(
    'elevenlabs:textToSpeech',
    'generateElevenLabsSpeech',
    elevenLabsTextToSpeechInputSchema,
    elevenLabsTextToSpeechResultSchema,
  ),
  deepgramConnect: request(
    'deepgram:connect',
    'connectDeepgram',
    deepgramConnectInputSchema,
    connectionSummarySchema,
  ),
  deepgramDisconnect: request(
    'deepgram:disconnect',
    'disconnectDeepgram',
    noInput,
    connectionSummarySchema.array(),
  ),
  assemblyaiConnect: request(
    'assemblyai:connect',
    'connectAssemblyAi',
    assemblyAiConnectInputSchema,
    connectionSummarySchema,
  ),
  assemblyaiDisconnect: request(
    'assemblyai:disconnect',
    'disconnectAssemblyAi',
    noInput,
    connectionSummarySchema.array(),
  ),
}
