/*
 * Loads the synced voices when the component mounts, then syncs them or generates speech on
 * request. Both actions go through run, which marks the step, clears the old news and turns an
 * error into a message. One step is held at a time, and undefined means idle.
 */
import { useEffect, useState } from 'react'
import { defaultElevenLabsTextToSpeechModelId, type ElevenLabsVoice } from '../../../shared/standups/speech'
import { failureText } from '../../foundation/failureText'

type Step = 'load' | 'sync' | 'generate'

/** The state of a speech trial: the voices, the text and the generated audio. */
export function useSpeechPreview() {
  const [voices, setVoices] = useState<readonly ElevenLabsVoice[]>([])
  // Begins with "load" because the effect below starts loading right after the first render.
  const [step, setStep] = useState<Step | undefined>('load')
  const [news, setNews] = useState<{ tone: 'info' | 'bad'; text: string }>()
  const [audioUrl, setAudioUrl] = useState<string>()
  const [input, setInput] = useState({
    voiceId: '',
    modelId: defaultElevenLabsTextToSpeechModelId,
    text: '',
  })

  // The first voice is used until another one is chosen.
  const voiceId = input.voiceId || (voices[0]?.id ?? '')

  useEffect(() => {
    window.quartzMill
      .listElevenLabsVoices()
      .then(setVoices, error =>
        setNews({ tone: 'bad', text: failureText(error, 'Unable to load synced ElevenLabs voices.') }),
      )
      .finally(() => setStep(undefined))
  }, [])

  async function run(next: Step, fallback: string, action: () => Promise<void>) {
    setStep(next)
    setNews(undefined)
    try {
      await action()
    } catch (error) {
      setNews({ tone: 'bad', text: failureText(error, fallback) })
    } finally {
      setStep(undefined)
    }
  }

  const syncVoices = () =>
    run('sync', 'Unable to sync ElevenLabs voices.', async () => {
      const { voices, count } = await window.quartzMill.syncElevenLabsVoices()
      setVoices(voices)
      setNews({ tone: 'info', text: `Synced ${count.toLocaleString()} ElevenLabs voices.` })
    })

  const generateSpeech = () =>
    run('generate', 'Unable to generate speech.', async () => {
      const { text, modelId } = input
      // Thrown before audioUrl is cleared, so an incomplete input shows this message and keeps the
      // previous audio.
      if (!voiceId.trim() || !text.trim())
        throw new Error('Enter text and choose a voice before generating speech.')
      setAudioUrl(undefined)
      const { mimeType, audioBase64 } = await window.quartzMill.generateElevenLabsSpeech({
        text,
        voiceId: voiceId.trim(),
        modelId,
      })
      setAudioUrl(`data:${mimeType};base64,${audioBase64}`)
    })

  // Merges into the newest input, so two changes in a row don't undo each other.
  const change = (fields: Partial<typeof input>) => setInput(input => ({ ...input, ...fields }))
  // Hands out the settled voiceId, so the control shows the voice that will be spoken with.
  return { voices, step, news, audioUrl, input: { ...input, voiceId }, change, syncVoices, generateSpeech }
}
