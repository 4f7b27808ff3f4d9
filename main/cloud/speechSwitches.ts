export type ManagedSpeechProviderId = 'elevenlabs' | 'deepgram' | 'assemblyai'

const isOn = (name: string) => process.env[name] === 'true'

/** With the local switch on, a service is used with the key that was connected on this machine. */
export const useLocalElevenLabsFallback = () => isOn('QUARTZMILL_FEATURE_LOCAL_ELEVENLABS_FALLBACK')
export const useLocalDeepgramFallback = () => isOn('QUARTZMILL_FEATURE_LOCAL_DEEPGRAM_FALLBACK')
export const useLocalAssemblyAiFallback = () => isOn('QUARTZMILL_FEATURE_LOCAL_ASSEMBLYAI_FALLBACK')

const MANAGED_SWITCHES: Record<ManagedSpeechProviderId, string> = {
  elevenlabs: 'QUARTZMILL_FEATURE_MANAGED_ELEVENLABS',
  deepgram: 'QUARTZMILL_FEATURE_MANAGED_DEEPGRAM',
  assemblyai: 'QUARTZMILL_FEATURE_MANAGED_ASSEMBLYAI',
}

/** Whether QuartzMill Cloud may provide the service on this machine. */
export const managedDesktopProviderEnabled = (providerId: ManagedSpeechProviderId) =>
  isOn(MANAGED_SWITCHES[providerId])

export function requireManagedDesktopProvider(providerId: ManagedSpeechProviderId): void {
  if (!managedDesktopProviderEnabled(providerId))
    throw new Error(`QuartzMill-managed ${providerId} is not enabled in this desktop rollout.`)
}
