/*
 * Offers the team's audio settings: whether audio is on, the speech model and the default voice.
 * Choices go to the parent's draft as partial changes. The voices are fetched here, and those with
 * a sample get a small play button inside their option. The samples share the dialog's player with
 * the members' name clips, so the player's key tells which of them is playing.
 */
import { Pause, Play } from 'lucide-react'
import { elevenLabsTextToSpeechModels } from '../../../shared/standups/speech'
import { Checkbox } from '../../foundation/components/Checkbox'
import { Field } from '../../foundation/components/Field'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { Select } from '../../foundation/controls/select/Select'
import { useNewestReply } from '../../foundation/useNewestReply'
import type { usePlayer } from './usePlayer'
import type { ChangeTeam, TeamDraft } from './useTeamDraft'

const MODELS = elevenLabsTextToSpeechModels.map(({ id, name }) => ({ value: id, label: name }))
/**
 * Put in front of the fetched voices, so a chosen voice can be taken back, even when no voices are
 * listed.
 */
const NO_VOICE = { value: '', label: 'None' }

interface TeamSoundProps {
  draft: TeamDraft
  player: ReturnType<typeof usePlayer>
  onChange: ChangeTeam
}

/** Whether the team's standups are spoken, and by which voice. */
export function TeamSound({ draft, player, onChange }: TeamSoundProps) {
  // Until a reply has come the list is empty, and "None" is the only option.
  const voices = useNewestReply('all', () => window.quartzMill.listElevenLabsVoices()) ?? []
  const options = voices.map(({ id, name, category }) => ({
    value: id,
    label: category ? `${name} (${category})` : name,
  }))

  // Draws what stands before an option in the voice menu. It is passed on only if at least one
  // voice has a sample, so that a list without any has no empty column.
  const renderSample = ({ value }: { value: string }) => {
    const sample = voices.find(({ id }) => id === value)?.previewUrl
    // The prefix keeps samples and name clips apart in the shared player: a voice with id 12 plays
    // as "voice 12", a member with id 12 as "name 12".
    const isPlaying = player.playing === `voice ${value}`
    const Icon = isPlaying ? Pause : Play
    // Covers "None" as well as voices without a sample. They still get the empty element, in the
    // same place as the buttons of the others.
    if (!sample) return <span className="team-voice" />
    return (
      // biome-ignore lint/a11y/useSemanticElements: a button can't stand in the option's own
      <span
        role="button"
        tabIndex={-1}
        className="team-voice"
        aria-label={isPlaying ? 'Pause voice preview' : 'Preview voice'}
        onClick={event => {
          // Without this, the click would go on to the option around the button and could choose
          // the voice that was only meant to be heard.
          event.stopPropagation()
          if (isPlaying) player.stop()
          else void player.play(`voice ${value}`, sample)
        }}
        onKeyDown={() => {}}
      >
        <Icon />
      </span>
    )
  }

  return (
    <section className="team-edit__choices" aria-label="Audio">
      <Checkbox checked={draft.audioEnabled} onChange={audioEnabled => onChange({ audioEnabled })}>
        Audio
      </Checkbox>
      <Field label="Default model">
        <Select
          value={draft.defaultModelId}
          options={MODELS}
          onChange={defaultModelId => onChange({ defaultModelId })}
        />
      </Field>
      <Field label="Default voice">
        <SearchableSelect
          searchPlaceholder="Search voices"
          minMenuWidth={360}
          // The chosen voice may not be in the list any more.
          placeholder={voices.length > 0 ? 'No longer offered' : 'Chosen earlier'}
          value={draft.defaultVoiceId}
          options={[NO_VOICE, ...options]}
          onChange={defaultVoiceId => onChange({ defaultVoiceId })}
          renderOptionLeading={voices.some(({ previewUrl }) => previewUrl) ? renderSample : undefined}
        />
      </Field>
    </section>
  )
}
