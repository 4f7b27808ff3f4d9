/*
 * Checks which service and model `applyStandupTranscriptionDefaults` fills in for a standup, given
 * the team's stored settings and the state of the connections.
 */
import { expect, test } from 'vitest'
import type { Team } from '../../shared/teams/teams'
import { connectionOf } from '../model/testing/connections'
import { applyStandupTranscriptionDefaults } from './standupTranscription'

const deepgram = connectionOf('deepgram')
const openrouter = connectionOf('openrouter')
const assemblyai = { transcriptionEnabled: true, transcriptionProvider: 'assemblyai' } as const

// `team` overrides the stored settings, `with` lists the connections and `is` holds the expected
// provider and model. The first row lists OpenRouter before Deepgram and still expects Deepgram,
// because the fixed priority decides and not the order of the connections.
test.each([
  {
    name: 'the first connected service, though the team has it off',
    with: [openrouter, deepgram],
    is: ['deepgram', 'nova-3'],
  },
  {
    name: 'the gateway, which has no model of its own choice',
    team: { transcriptionEnabled: true },
    with: [openrouter],
    is: ['openrouter', undefined],
  },
  {
    name: 'nobody when the team has it off and the gateway is all there is',
    with: [openrouter],
    is: [undefined, undefined],
  },
  {
    name: "the team's service, connected or not",
    team: assemblyai,
    with: [deepgram],
    is: ['assemblyai', 'universal-3-5-pro'],
  },
  {
    name: "the team's model",
    team: { ...assemblyai, transcriptionModel: 'universal-2' },
    with: [],
    is: ['assemblyai', 'universal-2'],
  },
  {
    name: 'a model that answers at once, though the other way to ask it was chosen',
    team: {
      transcriptionEnabled: true,
      transcriptionProvider: 'openrouter' as const,
      transcriptionModel: 'google/ear:batch',
    },
    with: [openrouter],
    is: ['openrouter', 'google/ear'],
  },
  {
    name: 'nobody when the only service has failed',
    with: [{ ...deepgram, status: 'error' as const }],
    is: [undefined, undefined],
  },
])('a standup is written down by $name', ({ team, with: connections, is }) => {
  // Transcription is off unless the row turns it on. Only the fields that matter here are filled
  // in, hence the cast.
  const stored = { transcriptionEnabled: false, ...team } as Team
  const activity = { team: stored, since: '', members: [] }
  const { team: used } = applyStandupTranscriptionDefaults(activity, connections)
  expect([used.transcriptionProvider, used.transcriptionModel]).toEqual(is)
  // Where no provider is expected, the activity comes back unchanged and so is still switched off.
  expect(used.transcriptionEnabled).toBe(is[0] !== undefined)
})
