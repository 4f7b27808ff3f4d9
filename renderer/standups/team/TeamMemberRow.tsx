/*
 * Shows one member as a list item with a drag handle, a picture button, two text fields and the
 * tools for the name's audio. It keeps no state: edits go up through `onChange` as partial fields,
 * and whether a clip exists, plays or is busy is asked of `media` on each render. The audio
 * buttons call `media` directly, while editing the picture and removing the member are left to the
 * list.
 */
import { GripVertical, Pause, Play, Plus, RefreshCw, X } from 'lucide-react'
import { Avatar } from '../../foundation/components/Avatar'
import { IconButton } from '../../foundation/components/IconButton'
import type { useReorder } from '../useReorder'
import type { MemberMedia } from './useMemberMedia'
import type { MemberDraft } from './useTeamDraft'

type Reorder = ReturnType<typeof useReorder>

interface TeamMemberRowProps {
  member: MemberDraft
  /** The member's place in the list, such as "2 of 5". */
  place: string
  /**
   * Already settled by the list: a picture uploaded in this dialog comes first, then the stored
   * one, then the one from Jira.
   */
  avatarUrl?: string
  media: MemberMedia
  /**
   * Goes on the whole item, while `handleProps` goes on the grip button alone. Both come from the
   * same `useReorder` call and have to belong to the same index.
   */
  rowProps: ReturnType<Reorder['rowProps']>
  handleProps: ReturnType<Reorder['handleProps']>
  onChange: (fields: Partial<MemberDraft>) => void
  onEditAvatar: () => void
  onRemove: () => void
}

export function TeamMemberRow({ member, place, avatarUrl, media, onChange, ...props }: TeamMemberRowProps) {
  const { displayName, pronunciation } = member
  // Depends on the text as typed now. If "Ann" has a clip and is changed to "Anne", this turns
  // false and the button offers to generate. Changing it back finds the old clip again. A
  // pronunciation that isn't blank counts instead of the name.
  const hasClip = media.hasClip(member)
  const isPlaying = media.isPlaying(member)
  // True while a clip is being generated, and also while a stored one is being loaded for playing.
  const isBusy = media.isBusy(member)
  return (
    <li className="team-member" {...props.rowProps}>
      <button
        type="button"
        className="team-member__handle"
        aria-label={`Drag to reorder member: ${displayName}, ${place}`}
        {...props.handleProps}
      >
        <GripVertical />
      </button>
      <button
        type="button"
        className="team-member__avatar"
        aria-label={`Edit avatar for ${displayName}`}
        data-tooltip="Edit avatar"
        onClick={props.onEditAvatar}
      >
        <Avatar large name={displayName} url={avatarUrl} />
      </button>
      <input
        className="qm-input"
        aria-label="Name"
        value={displayName}
        onChange={event => onChange({ displayName: event.target.value })}
      />
      <input
        className="qm-input"
        aria-label={`Pronunciation of ${displayName}`}
        placeholder="Pronunciation"
        value={pronunciation}
        onChange={event => onChange({ pronunciation: event.target.value })}
      />
      <span className="team-member__tools">
        <IconButton
          small
          icon={isPlaying ? Pause : Play}
          label={isPlaying ? 'Pause name audio' : 'Play generated name audio'}
          tooltip={hasClip ? 'Play generated audio' : 'No generated audio'}
          className={hasClip ? undefined : 'team-member__missing'}
          onClick={() => void media.playName(member)}
        />
        <IconButton
          small
          icon={hasClip ? RefreshCw : Plus}
          label={hasClip ? 'Regenerate name audio' : 'Generate name audio'}
          tooltip={hasClip ? 'Regenerate audio' : 'Generate audio'}
          busy={isBusy}
          onClick={() => void media.generateName(member)}
        />
        <IconButton small icon={X} label="Remove member" tooltip="Delete member" onClick={props.onRemove} />
      </span>
    </li>
  )
}
