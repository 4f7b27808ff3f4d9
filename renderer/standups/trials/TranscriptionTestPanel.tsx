/*
 * Tries a transcription service in two ways: a short clip that is recorded and then sent whole,
 * and a live session that shows text as it arrives. Both use the same provider and model, settled
 * anew on each render from the choice and what is offered. They exclude each other, as each button
 * is disabled while the other test runs. Their failures go through one attempt and appear in one
 * banner.
 */
import { AudioLines, Mic, Square } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { findProvider } from '../../../shared/connections/providers'
import type { TranscriptionProviderId } from '../../../shared/standups/transcription'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Field } from '../../foundation/components/Field'
import { Heading } from '../../foundation/components/Heading'
import { Select } from '../../foundation/controls/select/Select'
import { useAttempt } from '../../foundation/useAttempt'
import { recordClip } from '../listening/recordClip'
import { useTranscriptionSession } from '../listening/useTranscriptionSession'
import { ONLY_MICROPHONE } from '../runner/StandupTranscriptPanel'
import { TranscriptText } from '../TranscriptText'
import { settleModelId, useTranscriptionModels } from '../transcriptionModels'
import { MediaPermissionsNotice } from './MediaPermissionsNotice'
import { SavedRecordings } from './SavedRecordings'

/**
 * The button and the note name this length in words, so they must change together with it.
 */
const CLIP_MS = 5000

interface TranscriptionTestPanelProps {
  /** The usable services, of which there is at least one. */
  providers: readonly TranscriptionProviderId[]
}

export function TranscriptionTestPanel({ providers }: TranscriptionTestPanelProps) {
  // Provider and model are kept together so that choosing another provider drops the old model in
  // the same update. An empty modelId leaves the choice to settleModelId.
  const [chosen, setChosen] = useState({ provider: providers[0]!, modelId: '' })
  // The chosen service may have been disconnected since, in the same settings.
  const provider = providers.includes(chosen.provider) ? chosen.provider : providers[0]!
  const models = useTranscriptionModels(provider)
  const modelId = settleModelId(provider, models, chosen.modelId)
  // An empty model ID becomes undefined, so no model is named in the request.
  const config = { provider, model: modelId || undefined }

  // No phase means that no test runs. The transcript is that of the last finished test.
  const [clip, setClip] = useState<{ phase?: 'recording' | 'transcribing'; transcript?: string }>({})
  const { failure, attempt } = useAttempt()
  const { state: live, start, stop } = useTranscriptionSession()
  // Starting counts as live, so the button can already stop a session that isn't active yet.
  const isLive = live.status === 'starting' || live.status === 'active'

  async function runTest() {
    await attempt(async () => {
      // Replaces the whole state, which also removes the transcript of the previous test.
      setClip({ phase: 'recording' })
      const { base64, mimeType, durationMs } = await recordClip(CLIP_MS, { includeMic: true })
      setClip({ phase: 'transcribing' })
      const { text } = await window.quartzMill.transcribeClip({
        ...config,
        audioBase64: base64,
        mimeType,
        durationMs,
      })
      // Silence gives an empty text, which would show nothing and look as if the test hadn't
      // finished.
      setClip({ transcript: text || '(no speech detected)' })
    }, 'Transcription test failed.')
    // After a failure the state still holds a phase, such as "transcribing", which would keep the
    // live button disabled. Dropping the phase frees it and keeps a transcript if there is one.
    setClip(({ transcript }) => ({ transcript }))
  }
  const toggleLive = () =>
    attempt(() => (isLive ? stop() : start({ ...config, includeMic: true })), 'Live transcription failed.')

  // After an error the button offers to start again, so the recording that still runs is ended.
  const endFailed = useEffectEvent((failure = 'Live transcription failed.') =>
    attempt(async () => {
      // A failure to stop is swallowed, so that the session's own error is what people read.
      await stop().catch(() => {})
      // Thrown inside attempt so that it ends up in the same banner as other failures.
      throw new Error(failure)
    }, failure),
  )
  // Runs when the status or the error changes, not on each render, so one failure isn't handled
  // again while the panel redraws.
  useEffect(() => {
    if (live.status === 'error') void endFailed(live.error)
  }, [live.status, live.error])

  // The live text stays on the page after the session has ended, because its paragraph is also
  // drawn when there is text but nothing is live.
  return (
    <section className="settings-block">
      <Heading
        level={4}
        label="Transcription"
        title="Test system-audio capture"
        note="Records ~5 seconds of system audio + microphone and transcribes it with the selected provider."
      />
      <MediaPermissionsNotice />
      <div className="settings-fields">
        <Field label="Provider">
          <Select
            value={provider}
            options={providers.map(id => ({ value: id, label: findProvider(id)?.name ?? id }))}
            onChange={value =>
              setChosen({ provider: providers.find(id => id === value) ?? provider, modelId: '' })
            }
          />
        </Field>
        <Field label="Model">
          <Select
            placeholder="None"
            disabled={!models?.length}
            value={modelId}
            options={(models ?? []).map(({ id, name }) => ({ value: id, label: name }))}
            onChange={modelId => setChosen({ provider, modelId })}
          />
        </Field>
      </div>
      <div className="settings-actions">
        <Button icon={Mic} busy={clip.phase !== undefined} disabled={isLive} onClick={runTest}>
          {clip.phase === 'recording'
            ? 'Recording…'
            : clip.phase === 'transcribing'
              ? 'Transcribing…'
              : 'Test capture (5s)'}
        </Button>
        <Button icon={isLive ? Square : AudioLines} disabled={clip.phase !== undefined} onClick={toggleLive}>
          {isLive ? 'Stop live' : 'Start live'}
        </Button>
      </div>
      {failure && (
        <Banner boxed tone="bad">
          {failure}
        </Banner>
      )}
      {live.status === 'active' && !live.hasSystemSound && (
        <Banner boxed tone="warn">
          {ONLY_MICROPHONE}
        </Banner>
      )}
      {(isLive || live.liveText || live.partial) && (
        <p className="speech-trial__text" role="log">
          <TranscriptText text={live.liveText} partial={live.partial} />
          {isLive && !live.liveText && !live.partial && <span className="muted">Listening…</span>}
        </p>
      )}
      {clip.transcript && <p className="speech-trial__text">{clip.transcript}</p>}
      <SavedRecordings />
    </section>
  )
}
