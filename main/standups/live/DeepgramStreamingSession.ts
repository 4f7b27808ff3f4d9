/*
 * Supplies Deepgram's side of a StreamingSession: the address, the headers, the reading of
 * messages and the closing handshake. Interim results become partial deltas, each replacing the
 * last, until a final one is added to the text. No open sentence is tracked here, so whether the
 * live text is whole depends on the checks in the base class, such as the answer to the closing
 * message.
 */
import { defaultDeepgramModelId } from '../../../shared/standups/transcription'
import { deepgramBaseUrl } from '../../speech/addresses'
import { deepgramLanguage, transcribeDeepgramClip } from '../../speech/deepgram'
import type { TranscriptionDelta } from './BufferingSession'
import { StreamingSession } from './StreamingSession'
import { shortText } from './shortText'

interface DeepgramMessage {
  error?: unknown
  is_final?: boolean
  channel?: { alternatives?: { transcript?: string }[] }
  request_id?: unknown
  metadata?: { request_id?: unknown }
}

export class DeepgramStreamingSession extends StreamingSession {
  protected url(): string {
    const { model } = this.options.config
    const query = new URLSearchParams({
      encoding: 'linear16',
      sample_rate: '16000',
      channels: '1',
      model: model || defaultDeepgramModelId,
      interim_results: 'true',
      punctuate: 'true',
      smart_format: 'true',
      // With several languages at once, only a pause of 100 ms tells that a sentence has ended, not the usual 10 ms.
      endpointing: '100',
      ...deepgramLanguage(model),
    })
    return `${deepgramBaseUrl().replace(/^http/, 'ws')}/v1/listen?${query}`
  }

  protected headers(): Record<string, string> {
    const { apiKey, managedOptions } = this.options
    // Without managed options the scheme is "Token"; a managed session names its own, such as
    // "Bearer".
    return { authorization: `${managedOptions?.authScheme ?? 'Token'} ${apiKey}` }
  }

  protected parseMessage({ error, is_final, channel }: DeepgramMessage): TranscriptionDelta | undefined {
    if (error) return { kind: 'error', text: String(error) }
    const text = channel?.alternatives?.[0]?.transcript
    // Messages without words, such as the closing metadata, give no delta.
    return text ? { kind: is_final ? 'final' : 'partial', text } : undefined
  }

  protected observeMessage({ request_id, metadata }: DeepgramMessage): void {
    const providerRequestId = shortText(request_id ?? metadata?.request_id)
    // Keeps the known id when a later message carries none.
    if (providerRequestId) this.usage.providerRequestId = providerRequestId
  }

  /**
   * The base class compares `answer` with each message's `type` and waits at most 1.5 seconds for
   * it.
   */
  protected closing() {
    return { message: { type: 'CloseStream' }, answer: 'Metadata', timeoutMs: 1500 }
  }

  protected batchFallback(wav: Buffer): Promise<{ text: string }> {
    const { apiKey, config } = this.options
    return transcribeDeepgramClip(apiKey, { audio: wav, mimeType: 'audio/wav', model: config.model })
  }
}
