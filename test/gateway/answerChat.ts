/*
 * Answers one chat request: it finds the model, counts the prompt's tokens, checks them against
 * the limits, and only then asks the scripts what to say. Refusals are thrown, so the order of the
 * checks decides which one a request with several faults gets. Text and tool calls are then
 * written from one shared allowance of characters, and the finish reason tells whether it ran out.
 */
import { hearTones, readWav } from '../speech/tones'
import type { ChatBody, Gateway, Spoken } from './gateway'
import { gatewayRefusal, makerRefusal } from './gatewayRefusal'
import type { GatewayModel } from './models'
import { refuseLostThoughts } from './thoughts'

const CHARACTERS_PER_TOKEN = 4
/** In characters of the encoded sound: a second of it costs as much as a sentence. */
const SOUND_PER_TOKEN = 1300
/**
 * Compared with the length of the base64 text, not with the bytes of sound that it encodes.
 */
const LARGEST_REQUEST = 20 * 1024 * 1024

export interface Choice {
  model: GatewayModel
  text: string
  isRefusal?: true
  toolCalls: { id: string; name: string; arguments: string }[]
  finishReason: 'stop' | 'length' | 'tool_calls'
}

/** What the model says, cut off where its tokens end; refuses what the real gateway refuses. */
export function answerChat(gateway: Gateway, asked: ChatBody): Choice {
  const model = findModel(gateway, asked)
  // Each sound is replaced by blanks worth its price, so that one division counts everything:
  // 13,000 encoded characters become 40 blanks, which are 10 tokens. Moderation doesn't see the
  // encoded data either.
  const said = JSON.stringify(asked.messages, (key, value) => {
    if (key !== 'input_audio') return value
    if (value.data.length > LARGEST_REQUEST)
      throw gatewayRefusal(400, `Request payload size exceeds the limit: ${LARGEST_REQUEST} bytes.`)
    return ' '.repeat((value.data.length / SOUND_PER_TOKEN) * CHARACTERS_PER_TOKEN)
  })
  if (gateway.moderated?.test(said))
    throw gatewayRefusal(403, `${model.id} requires moderation. Your input was flagged.`)
  const described = JSON.stringify(asked.tools ?? '')
  const promptTokens = Math.ceil((said.length + described.length) / CHARACTERS_PER_TOKEN)
  // Without max_tokens, an answer may take all that the prompt leaves of the context, and that
  // number has to pass the model's own output limit below.
  const maxTokens = asked.max_tokens ?? model.context_length - promptTokens
  if (promptTokens + maxTokens > model.context_length)
    throw gatewayRefusal(
      400,
      `This endpoint's maximum context length is ${model.context_length} tokens. However, you requested about ${promptTokens + maxTokens} tokens. Please reduce the length of either one.`,
    )
  const longest = model.top_provider?.max_completion_tokens ?? maxTokens
  if (maxTokens > longest)
    throw makerRefusal(
      400,
      'Anthropic',
      `max_tokens: ${maxTokens} > ${longest}, which is the maximum allowed number of output tokens for ${model.id}`,
    )
  // Only a number that was asked for is held against the credits, not the one worked out above.
  if (asked.max_tokens && asked.max_tokens > gateway.affordableTokens)
    throw gatewayRefusal(
      402,
      `This request requires more credits, or fewer max_tokens. You requested up to ${maxTokens} tokens, but can only afford ${gateway.affordableTokens}.`,
    )
  const { text = '', isRefusal, toolCalls = [] } = speak(gateway, asked)
  // Thinking is paid for first: with 100 tokens allowed and 90 spent on thoughts, 10 remain, which
  // are 40 characters. With no room at all the answer counts as cut, even if there is nothing to
  // say.
  let room = Math.max(0, maxTokens - (model.thinkingTokens ?? 0)) * CHARACTERS_PER_TOKEN
  let isCut = room === 0
  // Each use takes from the same room, so the text has to be written before the calls.
  const write = (said: string) => {
    const written = said.slice(0, room)
    room -= written.length
    isCut ||= written.length < said.length
    return written
  }
  const written = write(text)
  // The call in which the room ends is kept with the arguments broken off, perhaps in the middle
  // of their JSON. Those after it are dropped.
  const calls = toolCalls.flatMap(({ name, arguments: input }, place) => {
    if (isCut) return []
    const id = model.namesNoCalls ? '' : `call_${asked.messages.length}_${place}`
    return [{ id, name, arguments: write(typeof input === 'string' ? input : JSON.stringify(input)) }]
  })
  return {
    model,
    text: written,
    isRefusal,
    toolCalls: calls,
    finishReason: isCut ? 'length' : calls.length ? 'tool_calls' : 'stop',
  }
}

/**
 * Runs from the general to the particular: an unknown id, then what the model supports, then its
 * own rules in their order.
 */
function findModel({ models }: Gateway, asked: ChatBody): GatewayModel {
  const { model: id, tools, messages } = asked
  const model = models.find(known => known.id === id)
  if (!model) throw gatewayRefusal(400, `${id} is not a valid model ID`)
  if (tools && !model.supported_parameters.includes('tools'))
    throw gatewayRefusal(404, 'No endpoints found that support tool use.')
  const hasAudio = messages.some(
    ({ content }) => Array.isArray(content) && content.some(part => part.input_audio),
  )
  if (hasAudio && !model.architecture.input_modalities.includes('audio'))
    throw gatewayRefusal(404, 'No endpoints found that support input audio')
  if (model.signsThoughts === true) refuseLostThoughts(asked)
  for (const refuse of model.refuses ?? []) refuse(asked)
  return model
}

/**
 * The first script that returns anything but undefined wins, so even an empty text counts as an
 * answer. After the scripts, the first sound is listened to if it is a wav.
 */
function speak({ scripts }: Gateway, asked: ChatBody): Spoken {
  for (const script of scripts) {
    const spoken = script(asked)
    if (spoken !== undefined) return typeof spoken === 'string' ? { text: spoken } : spoken
  }
  const parts = asked.messages.flatMap(({ content }) => (Array.isArray(content) ? content : []))
  const audio = parts.find(part => part.input_audio)?.input_audio
  if (audio?.format === 'wav')
    return { text: hearTones(readWav(Buffer.from(audio.data, 'base64'))).heard.join(' ') }
  return { text: 'This stand-in has nothing to say about that.' }
}
