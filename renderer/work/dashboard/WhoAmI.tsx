/*
 * Lets the user say which Jira person they are, with "Not set" offered ahead of the people.
 */
import type { Person } from '../../../shared/jira/jiraTickets'
import { Select } from '../../foundation/controls/select/Select'
import { portraitsOf } from '../../model/portraitsOf'

interface WhoAmIProps {
  people: readonly Person[]
  /** Absent while no ticket of the workspace tells the name behind `myJiraUserId`. */
  me?: Person
  /**
   * Remains the chosen value even while `me` is absent; the control then reads "Who am I?" because
   * the label comes from `me`, not from the matching option.
   */
  myJiraUserId: string
  onChange: (jiraUserId: string) => void
}

export function WhoAmI({ people, me, myJiraUserId, onChange }: WhoAmIProps) {
  return (
    <Select
      variant="inline"
      className="push"
      ariaLabel="Who am I?"
      minMenuWidth={220}
      placeholder="Who am I?"
      displayLabel={me?.displayName ?? 'Who am I?'}
      value={myJiraUserId}
      options={[
        { value: '', label: 'Not set' },
        ...people.map(({ id, displayName }) => ({ value: id, label: displayName })),
      ]}
      renderOptionLeading={portraitsOf(people)}
      onChange={onChange}
    />
  )
}
