/*
 * Describes what the members of a team did, in two forms: the full activity with tickets, status
 * changes, comments and commits, and a short brief for each member. The activity is built from the
 * schemas of tickets, commits and teams, so changes to those carry over to it. The request map at
 * the end has one request for the activity, and separate ones to generate a brief and to get one.
 */
import { z } from 'zod'
import { gitCommitSchema } from '../gitlab/gitlabCommits'
import { commentSchema, statusSchema, ticketSchema } from '../jira/jiraTickets'
import { checked, request } from '../request'
import { teamMemberSchema, teamSchema } from '../teams/teams'

/**
 * Spread into status changes and comments, so that an entry names its ticket without a lookup.
 */
const ticketFields = { ticketId: z.string(), ticketKey: z.string(), ticketTitle: z.string() }

/**
 * The longest window is 336 hours, which is 14 days of 24 hours; 337 fails to parse, as does half
 * an hour.
 */
export const teamActivityGetInputSchema = z.object({
  teamId: z.string(),
  /** Absent means the team's own window. */
  activityWindowHours: z.int().min(1).max(336).optional(),
})

/**
 * Only the new status is sure to have an id. The earlier status and the actor may be absent, and
 * so may the new status's name, so a display needs a fallback. The category reuses the one of Jira
 * statuses and stays in step with it.
 */
export const teamStatusChangeSchema = z.object({
  id: z.string(),
  ...ticketFields,
  actorUserId: z.string().optional(),
  actorDisplayName: z.string().optional(),
  fromStatusId: z.string().optional(),
  fromStatusName: z.string().optional(),
  toStatusId: z.string(),
  toStatusName: z.string().optional(),
  toStatusCategory: statusSchema.shape.category,
  createdAt: z.string(),
})
export type TeamStatusChange = z.output<typeof teamStatusChangeSchema>

export const teamCommentActivitySchema = z.object({ ...ticketFields, comment: commentSchema })
export type TeamCommentActivity = z.output<typeof teamCommentActivitySchema>

/**
 * linkedJiraKeys is required: a commit without links has an empty array.
 */
export const teamCommitActivitySchema = gitCommitSchema.extend({ linkedJiraKeys: z.string().array() })
export type TeamCommitActivity = z.output<typeof teamCommitActivitySchema>

export const teamMemberActivitySchema = z.object({
  member: teamMemberSchema,
  tickets: ticketSchema.array(),
  statusChanges: teamStatusChangeSchema.array(),
  comments: teamCommentActivitySchema.array(),
  commits: teamCommitActivitySchema.array(),
})
export type TeamMemberActivity = z.output<typeof teamMemberActivitySchema>

export const teamActivityResultSchema = z.object({
  /** The team with the activity window that was used, which need not be its own. */
  team: teamSchema,
  since: z.string(),
  members: teamMemberActivitySchema.array(),
})
export type TeamActivityResult = z.output<typeof teamActivityResultSchema>

export const teamBriefInputSchema = z.object({ teamId: z.string() })

/** What each member did in the last 24 hours, and what is in their way. */
export const teamBriefSchema = z.object({
  teamId: z.string(),
  generatedAt: z.string(),
  members: z
    .object({
      memberId: z.string(),
      displayName: z.string(),
      commitCount: z.number(),
      ticketKeys: z.string().array(),
      mergeRequests: z.object({ iid: z.number(), state: z.string(), title: z.string() }).array(),
      blockers: z.string().array(),
      /** Written by the selected language model, when there is one. */
      summary: z.string().optional(),
    })
    .array(),
})
export type TeamBrief = z.output<typeof teamBriefSchema>

/**
 * Shared by both brief requests, whose input is the same.
 */
const byTeam = (teamId: string) => ({ teamId })

/**
 * A missing activityWindowHours is passed on as undefined, which the optional field accepts.
 * Getting a brief may find none: null and undefined both become undefined. Generating one has no
 * such case, so its reply must be a full brief.
 */
export const teamActivityRequests = {
  teamActivityGet: checked(
    request(
      'teams:activity:get',
      'getTeamActivity',
      teamActivityGetInputSchema,
      teamActivityResultSchema,
      (teamId: string, activityWindowHours?: number) => ({ teamId, activityWindowHours }),
    ),
  ),
  teamBriefGenerate: request(
    'teams:brief:generate',
    'generateTeamBrief',
    teamBriefInputSchema,
    teamBriefSchema,
    byTeam,
  ),
  teamBriefGet: request(
    'teams:brief:get',
    'getTeamBrief',
    teamBriefInputSchema,
    teamBriefSchema.nullish().transform(brief => brief ?? undefined),
    byTeam,
  ),
}
