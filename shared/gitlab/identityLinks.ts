/*
 * Describes the matching of Jira users with GitLab users: links, suggestions for links, and a
 * bundle that holds both groups of users with their links and suggestions. One enum of sources
 * serves them all, so the source of a suggestion can go into a link unchanged.
 */
import { z } from 'zod'
import { personSchema } from '../jira/jiraTickets'

const linkSourceSchema = z.enum(['manual', 'suggested_email', 'suggested_name'])

/** Says that a Jira user and a GitLab user are the same person. */
export const identityLinkSchema = z.object({
  id: z.string(),
  jiraUserId: z.string(),
  gitlabUserId: z.string(),
  linkSource: linkSourceSchema,
  confidence: z.number().optional(),
})
export type IdentityLink = z.output<typeof identityLinkSchema>

/**
 * A suggestion can't be 'manual', and must state its confidence, which a link may leave out.
 */
export const identityLinkSuggestionSchema = z.object({
  jiraUserId: z.string(),
  gitlabUserId: z.string(),
  jiraDisplayName: z.string(),
  gitlabDisplayName: z.string(),
  linkSource: linkSourceSchema.exclude(['manual']),
  confidence: z.number(),
})
export type IdentityLinkSuggestion = z.output<typeof identityLinkSuggestionSchema>

export const gitlabUsersForMappingSchema = z.object({
  jiraUsers: personSchema.array(),
  gitlabUsers: z
    .object({
      id: z.string(),
      displayName: z.string(),
      email: z.string().optional(),
      username: z.string().optional(),
    })
    .array(),
  links: identityLinkSchema.array(),
  suggestions: identityLinkSuggestionSchema.array(),
})
export type GitLabUsersForMapping = z.output<typeof gitlabUsersForMappingSchema>

/**
 * Without a linkSource the link counts as 'manual', so a caller that accepts a suggestion must
 * pass the suggestion's source to keep it.
 */
export const gitlabUpsertIdentityLinkInputSchema = z.object({
  jiraUserId: z.string(),
  gitlabUserId: z.string(),
  linkSource: linkSourceSchema.default('manual'),
  confidence: z.number().optional(),
})
