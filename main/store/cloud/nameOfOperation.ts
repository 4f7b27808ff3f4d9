/*
 * Looks up a readable name for a queued setup operation, with one query per entity type. Types
 * without a query, and records that are gone, give undefined.
 */
import { statement } from '../database'
import type { SetupOperation } from './setupOperations'

/**
 * Both joins are inner, so a link has no name while either person is missing from the mirrored
 * tables.
 */
const LINKED_PEOPLE = `
  SELECT users.display_name || ' · ' || gitlab_users.display_name
  FROM identity_links
  JOIN users ON users.id = jira_user_id
  JOIN gitlab_users ON gitlab_users.id = gitlab_user_id
  WHERE identity_links.id = ?`

const NAMES: Partial<Record<SetupOperation['entityType'], string>> = {
  workspace: 'SELECT name FROM quartzmill_workspaces WHERE id = ?',
  team: 'SELECT name FROM teams WHERE id = ?',
  team_member: 'SELECT display_name FROM team_members WHERE id = ?',
  identity_link: LINKED_PEOPLE,
}

/** What people call the record that an operation is about, where it is still here. */
export function nameOfOperation({ entityType, entityId }: SetupOperation): string | undefined {
  const select = NAMES[entityType]
  return select && statement<string>(select).pluck().get(entityId)
}
