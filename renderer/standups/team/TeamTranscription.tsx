/*
 * Offers the switch for transcription and the choice of its provider and model, or a hint to
 * connect a service if none can be used. It holds no state and reports each choice to the parent's
 * draft. Choosing another provider also empties the model, because a model belongs to its
 * provider, and the parent then settles on one for the new provider.
 */
import { findProvider } from '../../../shared/connections/providers'
import type { TranscriptionModel, TranscriptionProviderId } from '../../../shared/standups/transcription'
import { Checkbox } from '../../foundation/components/Checkbox'
import { Field } from '../../foundation/components/Field'
import { Select } from '../../foundation/controls/select/Select'
import type { ChangeTeam, TeamDraft } from './useTeamDraft'

interface TeamTranscriptionProps {
  /**
   * Comes with the parent's derived provider and model filled in, so the fields can show values
   * that nobody has chosen yet.
   */
  draft: TeamDraft
  providers: readonly TranscriptionProviderId[]
  /**
   * The models of the draft's provider. Empty while they aren't known, which disables the model
   * field but leaves the chosen model in the draft.
   */
  models: readonly TranscriptionModel[]
  onChange: ChangeTeam
}

/** Whether the team's standups are transcribed, and by which service and model. */
export function TeamTranscription({ draft, providers, models, onChange }: TeamTranscriptionProps) {
  // Replaces the switch too, so transcription can't be turned on or off here without a usable
  // provider.
  if (providers.length === 0)
    return (
      <p className="team-edit__note muted">
        Connect Deepgram, AssemblyAI, or OpenRouter in Settings to transcribe standup updates.
      </p>
    )
  const { transcriptionEnabled } = draft
  return (
    <section className="team-edit__choices" aria-label="Transcription">
      <Checkbox
        checked={transcriptionEnabled}
        onChange={transcriptionEnabled => onChange({ transcriptionEnabled })}
      >
        Transcribe updates
      </Checkbox>
      <Field label="Provider">
        <Select
          disabled={!transcriptionEnabled}
          value={draft.transcriptionProvider}
          options={providers.map(id => ({ value: id, label: findProvider(id)?.name ?? id }))}
          onChange={value =>
            onChange({
              transcriptionProvider: providers.find(id => id === value),
              transcriptionModel: '',
            })
          }
        />
      </Field>
      <Field label="Model">
        <Select
          disabled={!transcriptionEnabled || models.length === 0}
          // The chosen model has no name while the service's models can't be listed.
          placeholder={draft.transcriptionModel ? 'Chosen earlier' : 'None'}
          value={draft.transcriptionModel}
          options={models.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={transcriptionModel => onChange({ transcriptionModel })}
        />
      </Field>
    </section>
  )
}
