/*
 * Plays one session with the user link panel against a fake back end: a suggested match is
 * accepted, then the attempt to unlink it fails. The fake answers share the mutable `users`
 * object, so an accepted link shows up in the next listing.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { GitLabUsersForMapping } from '../../../shared/gitlab/identityLinks'
import { answerWith, button, freshPage, show } from '../testing/settingsPage'
import { GitLabUserLinkPanel } from './GitLabUserLinkPanel'

freshPage()

test('a suggested match is accepted and a link taken back, and the keyboard stays in the panel', async () => {
  const suggestion = {
    jiraUserId: 'j1',
    gitlabUserId: 'g1',
    jiraDisplayName: 'Ines Carvalho',
    gitlabDisplayName: 'ines',
    linkSource: 'suggested_name',
    confidence: 0.645,
  } as const
  const users: GitLabUsersForMapping = {
    jiraUsers: [{ id: 'j1', displayName: 'Ines Carvalho' }],
    gitlabUsers: [{ id: 'g1', displayName: 'ines', username: 'ic' }],
    links: [],
    suggestions: [suggestion],
  }
  // Moves the pair from the suggestions to the links, as a listing after the accept has to show it
  // under 'Linked users'.
  const upsertGitLabIdentityLink = vi.fn(async link => {
    users.suggestions = []
    users.links = [{ id: 'link', ...link }]
    return users.links[0]!
  })
  const deleteGitLabIdentityLink = vi
    .fn()
    .mockRejectedValue(new Error("Error invoking remote method 'x': Error: The database is locked."))
  answerWith({
    upsertGitLabIdentityLink,
    deleteGitLabIdentityLink,
    // Gives out a copy, so a later change to `users` can't alter what the panel already holds.
    listGitLabUsersForMapping: async () => structuredClone(users),
  })
  show(<GitLabUserLinkPanel gitlabConnected jiraConnected />)
  // A confidence of 0.645 is 64.5 percent, which is expected to be shown rounded up to 65.
  await expect.element(page.getByText('65% match')).toBeVisible()
  await button('Accept').click()
  await expect.element(page.getByText('Linked users')).toBeVisible()
  // The call must carry the ids, the source and the confidence, but neither display name.
  const { jiraDisplayName: _, gitlabDisplayName: __, ...link } = suggestion
  expect(upsertGitLabIdentityLink.mock.calls).toEqual([[link]])
  await expect.element(page.getByRole('combobox', { name: 'Jira user' })).toHaveFocus()
  await button('Unlink').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The database is locked.')
  expect(deleteGitLabIdentityLink).toHaveBeenCalledWith('link')
})
