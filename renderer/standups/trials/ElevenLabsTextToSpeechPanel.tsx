/*
 * Draws the trial of speech output: a voice, a model, a text and a player for the result. It holds
 * no state of its own. useSpeechPreview supplies the values and actions, the controls hand their
 * edits to change, and the buttons start syncVoices or generateSpeech. The step that comes back
 * decides which button is busy and what is disabled, and news fills the banner.
 */
import { RefreshCw, Volume2 } from 'lucide-react'
import { elevenLabsTextToSpeechModels } from '../../../shared/standups/speech'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Field } from '../../foundation/components/Field'
import { Heading } from '../../foundation/components/Heading'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { Select } from '../../foundation/controls/select/Select'
import { countOf } from '../../model/countOf'
import { formatDateTime } from '../../model/formatDateTime'
import { useSpeechPreview } from './useSpeechPreview'

interface ElevenLabsTextToSpeechPanelProps {
  /** QuartzMill Cloud provides the service. */
  managed: boolean
}

/**
 * The voice control depends on the synced voices. With at least one there is a searchable list,
 * with none a plain field for typing a voice ID. Both write the same voiceId.
 */
export function ElevenLabsTextToSpeechPanel({ managed }: ElevenLabsTextToSpeechPanelProps) {
  const { voices, step, news, audioUrl, input, change, syncVoices, generateSpeech } = useSpeechPreview()
  // Takes the time of the first voice that has one and shows it for the whole list. Without such a
  // voice the note gives just the count.
  const syncedAt = voices.find(voice => voice.syncedAt)?.syncedAt
  const synced = `${countOf(voices.length, 'voice')} synced`
  // While the voices load, the voice control and the generate button are disabled. The model and
  // the text can be edited already.
  const loading = step === 'load'
  // The player exists only while audioUrl is set. generateSpeech clears it before its request, so
  // the old player goes away and a new one starts by itself with the new audio.
  return (
    <section className="settings-block">
      <div className="settings-block__head">
        <Heading
          level={4}
          label="ElevenLabs"
          title="Text to speech"
          note={syncedAt ? `${synced} · ${formatDateTime(syncedAt)}.` : `${synced}.`}
        />
        {managed && <span className="qm-pill push">Provided by QuartzMill Cloud</span>}
        <Button small icon={RefreshCw} busy={step === 'sync'} onClick={syncVoices}>
          Sync voices
        </Button>
      </div>
      <div className="settings-fields">
        {voices.length > 0 ? (
          <Field label="Voice">
            <SearchableSelect
              searchPlaceholder="Search voices"
              disabled={loading}
              value={input.voiceId}
              options={voices.map(({ id, name, category }) => ({
                value: id,
                label: category ? `${name} (${category})` : name,
              }))}
              onChange={voiceId => change({ voiceId })}
            />
          </Field>
        ) : (
          <Field label="Voice ID">
            <input
              className="qm-input"
              placeholder="m7Qx2vTzKp9LrWc4YbNd"
              disabled={loading}
              value={input.voiceId}
              onChange={event => change({ voiceId: event.target.value })}
            />
          </Field>
        )}
        <Field label="Model">
          <Select
            value={input.modelId}
            options={elevenLabsTextToSpeechModels.map(({ id, name }) => ({ value: id, label: name }))}
            onChange={modelId => change({ modelId })}
          />
        </Field>
      </div>
      <Field label="Text">
        <textarea
          className="qm-input"
          rows={2}
          placeholder="Type something to speak…"
          value={input.text}
          onChange={event => change({ text: event.target.value })}
        />
      </Field>
      {news && (
        <Banner boxed tone={news.tone}>
          {news.text}
        </Banner>
      )}
      <div className="settings-actions">
        <Button icon={Volume2} busy={step === 'generate'} disabled={loading} onClick={generateSpeech}>
          Generate speech
        </Button>
        {loading && <span className="muted">Loading synced voices…</span>}
      </div>
      {/* biome-ignore lint/a11y/useMediaCaption: the field above holds the spoken text */}
      {audioUrl && <audio className="speech-trial__player" controls autoPlay src={audioUrl} />}
    </section>
  )
}
