/*
 * Tests teams, their members and their assets against a real SQLite file, which is opened anew
 * before each test. The tests go through the exported functions and use raw SQL just to plant the
 * marker 'then' in time columns: a time that is still 'then' wasn't rewritten, one that differs
 * was. The rules at stake are who may hold a Jira space or a Jira user, what a patch leaves alone
 * and which ids survive a new list.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import type { TeamMemberInput } from '../../../shared/teams/teams'
import { getDb } from '../database'
import { openTestStore } from '../testing/openTestStore'
import { listAssets, upsertAsset } from './teamAssets'
import { listTeamMembers, removeTeamMember, setTeamMembers, updateTeamMember } from './teamMembers'
import {
  createTeam,
  deleteTeam,
  getTeam,
  getTeamDetail,
  getTeamForSpace,
  listTeamGitLabProjectIds,
  listTeams,
  updateTeam,
} from './teams'

/**
 * Fills in what a test doesn't care about. There is no model among the defaults, so createTeam has
 * to supply it.
 */
const create = (input: Partial<Parameters<typeof createTeam>[1]> = {}, workspaceId = 'default') =>
  createTeam(workspaceId, {
    name: 'Payments',
    gitlabProjectIds: [],
    activityWindowHours: 24,
    audioEnabled: true,
    transcriptionEnabled: false,
    ...input,
  })

// `void` drops the database that is returned, as Vitest gives a meaning to what a hook returns.
beforeEach(() => void openTestStore())

test('a Jira space has one live team', () => {
  const taken = 'A team already exists for this Jira space.'
  const first = create({ jiraProjectId: 'pay' })
  expect(() => create({ jiraProjectId: 'pay' })).toThrow(taken)
  // The same space is free in another workspace.
  create({ jiraProjectId: 'pay' }, 'other')
  const second = create({ jiraProjectId: 'web' })
  expect(() => updateTeam(second.id, { jiraProjectId: 'pay' })).toThrow(taken)
  // Naming the space that the team already has is no conflict with itself.
  expect(updateTeam(first.id, { jiraProjectId: 'pay', name: 'Refunds' }).name).toBe('Refunds')
  // Null unlinks the space, and a null column is left out of the team that comes back.
  expect(updateTeam(second.id, { jiraProjectId: null })).not.toHaveProperty('jiraProjectId')

  deleteTeam(first.id)
  expect(getTeamForSpace('default', 'pay')).toBeUndefined()
  expect(() => updateTeam(first.id, { name: 'Back' })).toThrow('Team not found.')
  expect(() => getTeamDetail(first.id)).toThrow('Team not found.')
  // The deleted team still has its row with 'pay', yet no longer holds the space.
  expect(getTeamForSpace('default', create({ jiraProjectId: 'pay' }).jiraProjectId!)).toBeDefined()
})

test('a patch changes what it names', () => {
  const team = create({ gitlabConnectionId: 'g', gitlabProjectIds: ['1', '2'], transcriptionEnabled: true })
  expect(team).toMatchObject({ defaultModelId: 'eleven_v3', audioEnabled: true, transcriptionEnabled: true })
  // Strict equality also tells an absent field from an undefined one, so both ways must give the
  // same shape.
  expect(getTeam(team.id)).toStrictEqual(team)
  // toEqual takes an undefined field for an absent one, which is how the cleared model comes back.
  expect(updateTeam(team.id, { audioEnabled: false, defaultModelId: null, gitlabProjectIds: ['2'] })).toEqual(
    {
      ...team,
      audioEnabled: false,
      defaultModelId: undefined,
      gitlabProjectIds: ['2'],
      updatedAt: expect.any(String),
    },
  )

  create({ gitlabConnectionId: 'g', gitlabProjectIds: ['2', '3'] }, 'other')
  create({ gitlabConnectionId: 'elsewhere', gitlabProjectIds: ['4'] })
  deleteTeam(create({ gitlabConnectionId: 'g', gitlabProjectIds: ['5'] }).id)
  // The patched team gives 2 and the one in the other workspace 2 and 3. Project 1 went with the
  // patch, 4 belongs to another connection and 5 to a deleted team.
  expect(listTeamGitLabProjectIds('g').sort()).toEqual(['2', '3'])
})

describe('the members of a team', () => {
  let teamId: string
  const member = (displayName: string, changes: Partial<TeamMemberInput> = {}) => ({
    displayName,
    sortOrder: 0,
    ...changes,
  })
  const set = (...members: TeamMemberInput[]) => setTeamMembers(teamId, members)
  const summary = () =>
    listTeamMembers(teamId).map(({ id, displayName, jiraUserId }) => [id, displayName, jiraUserId])

  // Runs after the outer hook, so the store is already open. The team's time is marked before the
  // members are set, the members' times after it.
  beforeEach(() => {
    teamId = create().id
    getDb().exec(`UPDATE teams SET updated_at = 'then'`)
    set(
      member('ada', { id: 'a', jiraUserId: 'ada' }),
      member('Bob', { id: 'b', jiraUserId: 'bob' }),
      member('cy', { id: 'c' }),
    )
    getDb().exec(`UPDATE team_members SET created_at = 'then'`)
  })

  test('are the given ones, in their order', () => {
    // All three have sort order 0, so the name decides, and capitals come before small letters:
    // Bob, ada, cy.
    expect(summary().map(([id]) => id)).toEqual(['b', 'a', 'c'])
    expect(listTeams('default')[0]?.updatedAt).not.toBe('then')
    // Ada comes without an id and is found by her Jira user, Cy by the id, Di is new, and Bob is
    // dropped because he isn't given.
    set(
      member('Ada', { jiraUserId: 'ada', sortOrder: 1 }),
      member('Cy', { id: 'c', voiceId: 'v' }),
      member('Di'),
    )
    expect(listTeamMembers(teamId)).toMatchObject([
      { id: 'c', displayName: 'Cy', voiceId: 'v', createdAt: 'then' },
      { id: expect.any(String), displayName: 'Di' },
      { id: 'a', displayName: 'Ada', createdAt: 'then' },
    ])
    expect(set()).toEqual([])
  })

  // Each case starts from a with ada, b with bob and c without a Jira user, and gives the list to
  // set and the summary expected after it.
  test.each<[string, TeamMemberInput[], unknown[]]>([
    [
      'swap their Jira users',
      [member('ada', { id: 'a', jiraUserId: 'bob' }), member('bob', { id: 'b', jiraUserId: 'ada' })],
      [
        ['a', 'ada', 'bob'],
        ['b', 'bob', 'ada'],
      ],
    ],
    [
      "take a Jira user from a member who isn't given",
      [member('ada', { id: 'a', jiraUserId: 'bob' })],
      [['a', 'ada', 'bob']],
    ],
    [
      'are known by their Jira user under an unknown id',
      [member('ada', { id: 'x', jiraUserId: 'ada' }), member('di', { id: 'd' })],
      [
        ['a', 'ada', 'ada'],
        ['d', 'di', undefined],
      ],
    ],
  ])('%s', (_, members, expected) => {
    set(...members)
    expect(summary()).toEqual(expected)
  })

  test('are never taken from another team', () => {
    // The id a belongs to the first team, so the other team's member gets a new one and the first
    // team keeps its three.
    const others = setTeamMembers(create({}, 'other').id, [member('ada', { id: 'a' })])
    expect(others[0]?.id).not.toBe('a')
    expect(summary()).toHaveLength(3)
  })

  test('change one by one', () => {
    expect(updateTeamMember('a', { avatarAssetId: 'face', jiraUserId: null })).toMatchObject({
      displayName: 'ada',
      avatarAssetId: 'face',
    })
    // A single patch doesn't release the Jira user from its holder, as setTeamMembers does, so the
    // table's constraint refuses it.
    expect(() => updateTeamMember('a', { jiraUserId: 'bob' })).toThrow('UNIQUE')
    removeTeamMember('b')
    expect(() => updateTeamMember('b', { displayName: 'Bob' })).toThrow('Team member not found.')
  })
})

test('a rewritten asset keeps its time', () => {
  const { id: teamId } = create()
  const face = upsertAsset({
    teamId,
    kind: 'avatar',
    memberId: 'm',
    filePath: '/a.png',
    mimeType: 'image/png',
  })
  getDb().exec(`UPDATE team_assets SET created_at = 'then'`)
  // The spread carries the id, which makes this an update, and also the old createdAt, which must
  // not reach the table.
  upsertAsset({ ...face, filePath: '/b.png' })
  expect(listAssets(teamId)).toStrictEqual([{ ...face, filePath: '/b.png', createdAt: 'then' }])
})
