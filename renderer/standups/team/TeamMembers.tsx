/*
 * Lists the team's members and lets the user add, reorder, rename, portray and remove them. The
 * members belong to the parent: each action builds a new array and passes it to `onChange`, and
 * the parent also decides who is picked. Rows are told apart by `keyOf`, which serves both as the
 * React key and to find the member that an edit is meant for. The upload dialog is shown for one
 * stored member at a time, and the id of the new picture is written into the draft when the upload
 * ends.
 */
import { AudioLines, Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import type { Person } from '../../../shared/jira/jiraTickets'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { IconButton } from '../../foundation/components/IconButton'
import { SearchableSelect } from '../../foundation/controls/select/SearchableSelect'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'
import { portraitsOf } from '../../model/portraitsOf'
import { moveItem } from '../runner/reorder'
import { useReorder } from '../useReorder'
import { AvatarUploadDialog } from './AvatarUploadDialog'
import { TeamMemberRow } from './TeamMemberRow'
import type { MemberMedia } from './useMemberMedia'
import { type MemberDraft, memberOf } from './useTeamDraft'

interface TeamMembersProps {
  members: readonly MemberDraft[]
  candidates: readonly Person[]
  /** The candidate who is picked, but not added yet. */
  picked?: Person
  /**
   * Gets the id of the chosen person, or an empty one once the pick has been used.
   */
  onPick: (id: string) => void
  media: MemberMedia
  /** Absent for a new team, whose clips couldn't be stored. */
  onGenerateAll?: () => void
  generatingAll: boolean
  canGenerateAll: boolean
  /**
   * Called without a text, it clears the message that is shown.
   */
  onFailure: (failure?: string) => void
  onChange: (members: readonly MemberDraft[]) => void
}

export function TeamMembers({
  members,
  candidates,
  picked,
  onPick,
  media,
  onFailure,
  onChange,
  ...props
}: TeamMembersProps) {
  // The stored id of the member whose picture dialog is open. The id is kept rather than the
  // member, so that the dialog shows the name and picture as they are now.
  const [portrayedId, setPortrayedId] = useState<string>()
  // Used to find the picker's trigger in the DOM when the focus has to move there.
  const section = useRef<HTMLElement>(null)
  // `members` is readonly, so `moveItem` gets a copy.
  const { rowProps, handleProps } = useReorder((from, to) => onChange(moveItem([...members], from, to)))
  // People who aren't members yet. With candidates A, B and C and B on the team, A and C are
  // offered. A member without a Jira id rules nobody out.
  const addable = candidates.filter(({ id }) => members.every(({ jiraUserId }) => jiraUserId !== id))
  // Undefined if the member isn't among the candidates, for example because another Jira space is
  // chosen.
  const jiraAvatarOf = (member: MemberDraft) =>
    candidates.find(({ id }) => id === member.jiraUserId)?.avatarUrl
  // The check for undefined matters while no dialog is open. `portrayedId` is undefined then, and
  // so is the id of a member who was just added, so the two would match. If the member is removed,
  // nothing is found and the dialog goes away.
  const portrayed = members.find(({ id }) => id !== undefined && id === portrayedId)
  /** The button that was pressed goes, or can't be pressed again. */
  const goOnAtPicker = () => section.current?.querySelector<HTMLElement>('.qm-select__trigger')?.focus()

  /** Changes one of the members as they are now: others may have changed while a picture was being uploaded. */
  const change = useSteadyCallback((key: string, fields: Partial<MemberDraft>) =>
    onChange(members.map(member => (keyOf(member) === key ? { ...member, ...fields } : member))),
  )

  return (
    <section ref={section} className="team-members" aria-label="Members">
      <header className="team-edit__part">
        <h3>Members</h3>
        <span className="muted">{members.length > 0 && members.length}</span>
        {props.onGenerateAll && (
          <Button
            small
            look="ghost"
            className="push"
            icon={AudioLines}
            tooltip="Speak every name that has no audio yet"
            busy={props.generatingAll}
            disabled={!props.canGenerateAll}
            onClick={props.onGenerateAll}
          >
            Generate all
          </Button>
        )}
      </header>
      <div className="team-members__add">
        <SearchableSelect
          ariaLabel="Add participant"
          placeholder="Add participant"
          searchPlaceholder="Search people"
          disabled={addable.length === 0}
          value={picked?.id ?? ''}
          options={addable.map(({ id, displayName, email }) => ({
            value: id,
            label: email ? `${displayName} · ${email}` : displayName,
          }))}
          renderOptionLeading={portraitsOf(addable)}
          onChange={onPick}
        />
        <IconButton
          icon={Plus}
          look={undefined}
          label="Add"
          disabled={!picked}
          onClick={() => {
            // The new member goes to the end and has no stored id until the team is saved, so
            // audio and picture uploads ask for a save first.
            if (picked) onChange([...members, memberOf(picked)])
            onPick('')
            goOnAtPicker()
          }}
        />
      </div>
      {members.length === 0 && <EmptyState>No members</EmptyState>}
      <ol className="team-members__list qm-scroll">
        {members.map((member, index) => (
          <TeamMemberRow
            key={keyOf(member)}
            member={member}
            place={`${index + 1} of ${members.length}`}
            avatarUrl={media.avatarUrl(member, jiraAvatarOf(member))}
            media={media}
            rowProps={rowProps(index)}
            handleProps={handleProps(index)}
            onChange={fields => change(keyOf(member), fields)}
            onEditAvatar={() => {
              // A picture is stored under the team's id and the member's id, so both have to
              // exist.
              const isStored = media.canUpload(member)
              // For a stored member this passes undefined, which takes an earlier message away
              // before the dialog opens.
              onFailure(isStored ? undefined : 'Save the team before uploading member avatars.')
              if (isStored) setPortrayedId(member.id)
            }}
            onRemove={() => {
              // Removes by position, which is the member's place in the same `members` array that
              // this row was rendered from.
              onChange(members.filter((_, at) => at !== index))
              goOnAtPicker()
            }}
          />
        ))}
      </ol>
      {portrayed?.id && (
        <AvatarUploadDialog
          avatarUrl={media.avatarUrl(portrayed, jiraAvatarOf(portrayed))}
          displayName={portrayed.displayName}
          // The dialog of another member may be open when this one's upload ends.
          onClose={() => setPortrayedId(shown => (shown === portrayed.id ? undefined : shown))}
          onUpload={async file =>
            change(portrayed.id!, { avatarAssetId: await media.uploadAvatar(portrayed.id!, file) })
          }
        />
      )}
    </section>
  )
}

/** A member without a stored id was just picked from Jira, and has the id of their Jira account. */
function keyOf({ id, jiraUserId }: MemberDraft): string {
  // Each member needs at least one of the two ids, and no two may share a key, or an edit would
  // change both. The stored id wins if both are there.
  return id ?? jiraUserId!
}
