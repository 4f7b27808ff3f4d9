/*
 * Gives the base addresses of the speech services. They are functions, so serviceAddress is asked
 * at each call and not once at import.
 */
import { serviceAddress } from '../http/serviceAddress'

export const elevenLabsBaseUrl = () =>
  serviceAddress('QUARTZMILL_ELEVENLABS_URL', 'https://api.elevenlabs.io')

export const deepgramBaseUrl = () => serviceAddress('QUARTZMILL_DEEPGRAM_URL', 'https://api.deepgram.com')

export const assemblyAiBaseUrl = () =>
  serviceAddress('QUARTZMILL_ASSEMBLYAI_URL', 'https://api.assemblyai.com')

export const assemblyAiStreamingUrl = () =>
  serviceAddress('QUARTZMILL_ASSEMBLYAI_STREAMING_URL', 'https://streaming.assemblyai.com')
