/*
 * Connects speech services and provides ElevenLabs voices and speech. For ElevenLabs a switch
 * decides on each call between the managed cloud and a key stored locally; on the local path the
 * voices are kept in the store, where a sync replaces them. Deepgram and AssemblyAI don't consult
 * the switch and go through the same steps of testing and replacing.
 */
import { parse } from '../../../../shared/parse'
import {
  type ElevenLabsVoice,
  elevenLabsConnectInputSchema,
  type speechRequests,
} from '../../../../shared/standups/speech'
import {
  createQuartzMillElevenLabsSpeech,
  listQuartzMillElevenLabsVoices,
} from '../../../cloud/managedSpeech'
import { useLocalElevenLabsFallback } from '../../../cloud/speechSwitches'
import { testAssemblyAiConnection } from '../../../speech/assemblyAi'
import { testDeepgramConnection } from '../../../speech/deepgram'
import {
  createElevenLabsTextToSpeech,
  listElevenLabsVoices,
  testElevenLabsConnection,
} from '../../../speech/elevenLabs'
import { speechConnection } from '../../../speech/speechConnection'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { requireApiKey } from '../../../store/connections/requireApiKey'
import { storeWhileConnected } from '../../../store/connections/storeWhileConnected'
import {
  listElevenLabsVoicesFromDb,
  replaceElevenLabsVoicesInDb,
} from '../../../store/standups/elevenLabsVoices'
import { disconnectProvider, replaceConnection } from '../../connections/connectProvider'
import type { Handlers } from '../handler'

export const speechHandlers: Handlers<typeof speechRequests> = {
  async elevenlabsConnect(input) {
    // With the managed service in use a key of one's own isn't accepted, so this refuses before
    // the input is parsed or a key tested.
    if (!useLocalElevenLabsFallback())
      throw new Error(
        'ElevenLabs is provided through QuartzMill Cloud. Sign in and ask an administrator to enable access.',
      )
    const { apiKey } = parse(elevenLabsConnectInputSchema, input)
    const tested = await testElevenLabsConnection({ apiKey })
    return replaceConnection(speechConnection('elevenlabs', tested), { apiKey })
  },
  elevenlabsDisconnect: () => disconnectProvider('elevenlabs'),
  elevenlabsListVoices() {
    // The managed list is fetched, whereas the local one is read from the store without a call to
    // the service. It stays as the last sync left it.
    if (!useLocalElevenLabsFallback()) return listQuartzMillElevenLabsVoices()
    const connection = findConnectionForActiveWorkspace('elevenlabs')
    // No connection means an empty list and not an error, unlike the sync below, which needs a
    // key.
    return connection ? listElevenLabsVoicesFromDb(connection.id) : []
  },
  async elevenlabsSyncVoices() {
    // Managed voices aren't stored, so the time of this very call serves as their sync time.
    if (!useLocalElevenLabsFallback())
      return countVoices(await listQuartzMillElevenLabsVoices(), new Date().toISOString())
    const apiKey = await requireApiKey('elevenlabs', 'Connect ElevenLabs before listing voices.')
    // The assertion rests on the line before: the key was just required for the same provider, so
    // a connection is expected to be there.
    const { id } = findConnectionForActiveWorkspace('elevenlabs')!
    const listed = await listElevenLabsVoices(apiKey)
    // The connection may go away while the service is being asked. The id taken before that call
    // is therefore checked through storeWhileConnected, instead of writing the voices directly.
    storeWhileConnected(id, () => replaceElevenLabsVoicesInDb(id, listed))
    // Read back from the store and not taken from the service's answer, because the stored rows
    // carry syncedAt.
    const voices = listElevenLabsVoicesFromDb(id)
    // The first row's time stands for the whole list. An empty list has no first row, so syncedAt
    // is then undefined.
    return countVoices(voices, voices[0]?.syncedAt)
  },
  async elevenlabsTextToSpeech(input) {
    if (!useLocalElevenLabsFallback()) return createQuartzMillElevenLabsSpeech(input)
    const apiKey = await requireApiKey('elevenlabs', 'Connect ElevenLabs before generating speech.')
    return createElevenLabsTextToSpeech(apiKey, input)
  },
  async deepgramConnect({ apiKey }) {
    const tested = await testDeepgramConnection({ apiKey })
    return replaceConnection(speechConnection('deepgram', tested), { apiKey })
  },
  deepgramDisconnect: () => disconnectProvider('deepgram'),
  async assemblyaiConnect({ apiKey }) {
    const tested = await testAssemblyAiConnection({ apiKey })
    return replaceConnection(speechConnection('assemblyai', tested), { apiKey })
  },
  assemblyaiDisconnect: () => disconnectProvider('assemblyai'),
}

/**
 * Gives both paths of the voice sync the same answer, with the count taken from the list itself so
 * that the two can't disagree.
 */
function countVoices(voices: ElevenLabsVoice[], syncedAt: string | undefined) {
  return { voices, count: voices.length, syncedAt }
}
