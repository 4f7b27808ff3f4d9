import type { z } from 'zod'
import type { identityData } from '../../../shared/cloud/cloudSetupChanges'
import { statement } from '../database'
import { deleteIdentityLink } from '../gitlab/identityLinks'
import { type CloudLink, noteLinkInCloud } from './cloudLinks'
import { providerIdOf } from './mirroredIds'
import { settleSetupOperations } from './setupOperations'
import { dropSetupRevision, type SetupEntity } from './setupRevisions'

type IdentityData = z.output<typeof identityData>

const WITHOUT_PLACE = `
  SELECT entity_id AS id, seq, data_json AS dataJson FROM cloud_setup_revisions
  WHERE entity_type = 'identity_link' AND cloud_workspace_id = ? AND waits = 1
  ORDER BY length(seq) DESC, seq DESC`

const STANDING = `
  SELECT links.id, jira_user_id AS jiraUserId, gitlab_user_id AS gitlabUserId, revision, seq, data_json AS dataJson
  FROM identity_links links
  LEFT JOIN cloud_setup_revisions known
    ON entity_type = 'identity_link' AND cloud_workspace_id = @cloudWorkspaceId AND entity_id = links.id
       AND known.deleted_at IS NULL
  WHERE quartzmill_workspace_id = @workspaceId`

interface StandingLink {
  id: string
  jiraUserId: string
  gitlabUserId: string
  /** Null for a link that was made here and never sent. */
  revision: number | null
  /** Null for a link that the cloud told an earlier version of, which didn't keep this. */
  seq: string | null
  dataJson: string | null
}

/** A link stays with the connections that it has here. */
const UPSERT_LINK = `
  INSERT INTO identity_links (id, quartzmill_workspace_id, jira_connection_id, jira_user_id, gitlab_connection_id,
                              gitlab_user_id, link_source, confidence, created_at, updated_at)
  VALUES (@id, @workspaceId, @jiraConnectionRef, @jiraUserRef, @gitlabConnectionRef, @gitlabUserRef, @linkSource,
          @confidence, @now, @now)
  ON CONFLICT (id) DO UPDATE SET
    quartzmill_workspace_id = excluded.quartzmill_workspace_id, jira_user_id = excluded.jira_user_id,
    gitlab_user_id = excluded.gitlab_user_id, link_source = excluded.link_source, confidence = excluded.confidence,
    updated_at = excluded.updated_at`

/**
 * Nobody is linked twice, although two computers may link the same person at once: the newest link stands, on all of
 * them. The others stay in the cloud, and stand again once it goes. False when the cloud has to tell of one again.
 */
export function placeIdentityLinks(workspaceId: string, cloudWorkspaceId: string): boolean {
  const waiting = statement<CloudLink & { id: string }>(WITHOUT_PLACE).all(cloudWorkspaceId)
  if (!waiting.length) return true
  const standing = new StandingLinks(workspaceId, cloudWorkspaceId)
  for (const link of waiting) standing.place(link)
  // A link that gave way may find a place that another one left.
  const isRestKnown = !standing.gaveWay || placeIdentityLinks(workspaceId, cloudWorkspaceId)
  return isRestKnown && !standing.isForgotten
}

class StandingLinks {
  gaveWay = false
  /** Whether a link gave way of which only the cloud knows what it says. */
  isForgotten = false
  private readonly links = new Map<string, StandingLink>()
  private readonly byPerson = new Map<string, StandingLink>()

  constructor(
    private readonly workspaceId: string,
    private readonly cloudWorkspaceId: string,
  ) {
    for (const link of statement<StandingLink>(STANDING).all({ workspaceId, cloudWorkspaceId }))
      this.add(link)
  }

  place({ id, seq, dataJson }: CloudLink & { id: string }): void {
    const data: IdentityData = JSON.parse(dataJson)
    const link = {
      id,
      seq,
      dataJson,
      revision: 0,
      jiraUserId: data.jiraUserRef,
      gitlabUserId: data.gitlabUserRef,
    }
    const own = this.links.get(id)
    if (own) this.remove(own)
    const rivals = new Set(peopleOf(link).flatMap(person => this.byPerson.get(person) ?? []))
    const isTaken = [...rivals].some(rival =>
      isToBeSent(rival) ? !isSamePair(rival, link) : rival.seq !== null && BigInt(rival.seq) > BigInt(seq),
    )
    if (isTaken) deleteIdentityLink(id)
    else {
      for (const rival of rivals) this.giveWay(rival)
      this.add(link)
      const confidence = data.confidence === null ? null : String(data.confidence)
      const now = new Date().toISOString()
      statement(UPSERT_LINK).run({ ...data, id, workspaceId: this.workspaceId, confidence, now })
    }
    noteLinkInCloud(this.entity(id), { seq, dataJson }, isTaken)
  }

  private giveWay(link: StandingLink): void {
    const { id, revision, seq, dataJson } = link
    const entity = this.entity(id)
    this.remove(link)
    deleteIdentityLink(id)
    settleSetupOperations(entity)
    this.gaveWay = true
    if (seq && dataJson) noteLinkInCloud(entity, { seq, dataJson }, true)
    else dropSetupRevision(entity)
    this.isForgotten ||= revision !== null && !dataJson
  }

  private add(link: StandingLink): void {
    this.links.set(link.id, link)
    for (const person of peopleOf(link)) this.byPerson.set(person, link)
  }

  private remove(link: StandingLink): void {
    this.links.delete(link.id)
    for (const person of peopleOf(link)) if (this.byPerson.get(person) === link) this.byPerson.delete(person)
  }

  private entity(entityId: string): SetupEntity {
    return { entityType: 'identity_link', cloudWorkspaceId: this.cloudWorkspaceId, entityId }
  }
}

/**
 * Whether the link was made here, or given other people, since the cloud last heard of it. Once it is sent, it is the
 * newest.
 */
function isToBeSent(link: StandingLink): boolean {
  if (link.revision === null) return true
  if (!link.dataJson) return false
  const { jiraUserRef, gitlabUserRef }: IdentityData = JSON.parse(link.dataJson)
  return !isSamePair(link, { jiraUserId: jiraUserRef, gitlabUserId: gitlabUserRef })
}

type Pair = Pick<StandingLink, 'jiraUserId' | 'gitlabUserId'>

const isSamePair = (one: Pair, other: Pair) => peopleOf(one).join() === peopleOf(other).join()

function peopleOf({ jiraUserId, gitlabUserId }: Pair): string[] {
  return [
    `jira ${providerIdOf('jiraUser', jiraUserId)}`,
    `gitlab ${providerIdOf('gitlabUser', gitlabUserId)}`,
  ]
}
