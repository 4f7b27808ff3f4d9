import type { Person } from '../../shared/jira/jiraTickets'
import { Avatar } from '../foundation/components/Avatar'

/** What a menu of people draws before each name. The option that stands for nobody gets the empty portrait. */
export function portraitsOf(people: readonly Person[]) {
  return ({ value }: { value: string }) => {
    const person = people.find(({ id }) => id === value)
    return <Avatar name={person?.displayName} url={person?.avatarUrl} />
  }
}
