/*
 * Chooses which speech panels to show from the user's connections and what QuartzMill Cloud
 * provides. Speech output and transcription are decided separately, so either panel can appear
 * without the other.
 */
import './speechTrials.css'
import type { ManagedServiceCapabilities } from '../../../shared/cloud/cloudAccount'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { isManaged, isUsable, usableTranscriptionProviders } from '../usableTranscriptionProviders'
import { ElevenLabsTextToSpeechPanel } from './ElevenLabsTextToSpeechPanel'
import { TranscriptionTestPanel } from './TranscriptionTestPanel'

interface SpeechTrialsProps {
  connections: readonly ConnectionSummary[]
  managed?: ManagedServiceCapabilities
}

/** Lets people try the speech services before a standup depends on them. Shows nothing if there are none. */
export function SpeechTrials({ connections, managed }: SpeechTrialsProps) {
  // TranscriptionTestPanel reads the first provider without a check, so it is drawn only when this
  // list isn't empty.
  const providers = usableTranscriptionProviders(connections, managed)
  return (
    <>
      {isUsable('elevenlabs', connections, managed) && (
        <ElevenLabsTextToSpeechPanel managed={isManaged('elevenlabs', managed)} />
      )}
      {providers.length > 0 && <TranscriptionTestPanel providers={providers} />}
    </>
  )
}
