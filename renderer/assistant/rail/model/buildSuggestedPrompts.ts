/*
 * Picks the welcome prompts by what a question would be about: a focused ticket first, then the
 * saved sprint or backlog, else the whole space.
 */
import type { ChosenScope, ScopeOverride } from './agentScope'

/** Three questions that suit the current scope. */
export function buildSuggestedPrompts(
  { type, sprint }: ChosenScope,
  override: ScopeOverride | undefined,
  [ticketKey]: readonly string[],
): string[] {
  const focus = override?.focusTicketKey
  if (focus)
    return [
      `What's the real status of ${focus}? Check history, commits, and merge requests.`,
      `Summarize the discussion and open questions on ${focus}.`,
      `What code changed for ${focus}?`,
    ]
  // An override without a ticket skips the saved scope, which does not hold at the moment. With
  // `sprint` saved and such an override set, the general prompts below appear.
  if (!override && type === 'sprint') {
    // There is no sprint to name if the workspace has none.
    const name = sprint ? sprint.name : 'this sprint'
    return [
      `What should we prioritize in ${name}?`,
      `Summarize blockers and risks in ${name}, including GitLab activity.`,
      'Which tickets look ready to close?',
    ]
  }
  if (!override && type === 'backlog')
    return [
      'Which backlog items look like duplicates?',
      'Suggest a grooming order for the backlog.',
      'What themes stand out in the backlog?',
    ]
  return [
    'Give me a quick status overview for this space.',
    ticketKey
      ? `What's going on with ${ticketKey}? Check commits and history too.`
      : 'Which tickets need attention first?',
    'Who was most active this week, and on what?',
  ]
}
