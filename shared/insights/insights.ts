/*
 * Describes three insights and their requests: one ticket's status set against its code, the facts
 * of a sprint, and a glance at each selected space. The request map at the end also takes in the
 * requests for the risk radar, the sprint graphic and team activity, so that callers find them in
 * one object. Merge requests and trends reuse schemas defined elsewhere, and a change there shows
 * up in these results.
 */
import { z } from 'zod'
import { mergeRequestSchema } from '../gitlab/mergeRequests'
import { noInput } from '../noInput'
import { request } from '../request'
import { radarRequests } from './radar'
import { sprintSummaryRequests } from './sprintSummary'
import { teamActivityRequests } from './teamActivity'
import { trendSchema } from './trend'

export const ticketTruthInputSchema = z.object({ ticketId: z.string() })

/** What a ticket's status says, beside what its linked code says. */
export const ticketTruthSchema = z.object({
  ticket: z.object({
    id: z.string(),
    key: z.string(),
    title: z.string(),
    status: z.string(),
    statusCategory: z.string(),
    assignee: z.string().optional(),
    createdAt: z.string(),
    updatedAt: z.string(),
    url: z.string(),
  }),
  transitions: z
    .object({
      fromStatus: z.string().optional(),
      toStatus: z.string(),
      toStatusCategory: z.string(),
      actor: z.string().optional(),
      at: z.string(),
      dwellDays: z.number(),
    })
    .array(),
  commits: z
    .object({ shortSha: z.string(), title: z.string(), authorName: z.string(), committedAt: z.string() })
    .array(),
  mergeRequests: mergeRequestSchema
    .pick({ iid: true, title: true, state: true, authorName: true, updatedAt: true, webUrl: true })
    .array(),
  /** Warnings where status and code disagree. */
  realityChecks: z.string().array(),
})
/**
 * This type doesn't include undefined, although the ticketTruth request can answer with it.
 * Callers have to handle that case separately.
 */
export type TicketTruth = z.output<typeof ticketTruthSchema>

/**
 * Unlike a ticket's truth, a sprint's narrative has no empty answer: null or undefined in its
 * place fails the result schema.
 */
export const sprintNarrativeInputSchema = z.object({ sprintId: z.string() })

/**
 * Used as it stands for tickets carried over, and extended with dwellDays for those at risk. A
 * field added here appears in both lists.
 */
const ticketWithStatus = z.object({ key: z.string(), title: z.string(), status: z.string() })

/** The facts behind a sprint report, and how they moved against the sprint before. */
export const sprintNarrativeSchema = z.object({
  sections: z.object({
    sprint: z.object({
      id: z.string(),
      name: z.string(),
      state: z.string(),
      startsAt: z.string().optional(),
      endsAt: z.string().optional(),
      goal: z.string().optional(),
    }),
    shipped: z
      .object({
        key: z.string(),
        title: z.string(),
        assignee: z.string().optional(),
        commitShas: z.string().array(),
        mergeRequests: z.object({ iid: z.number(), state: z.string() }).array(),
      })
      .array(),
    addedAfterStart: z.object({ key: z.string(), title: z.string(), createdAt: z.string() }).array(),
    carryOver: ticketWithStatus.array(),
    atRisk: ticketWithStatus.extend({ dwellDays: z.number() }).array(),
    load: z
      .object({
        name: z.string(),
        ticketsCompleted: z.number(),
        ticketsTotal: z.number(),
        commits: z.number(),
      })
      .array(),
    metrics: z.object({
      total: z.number(),
      completed: z.number(),
      addedAfterStart: z.number(),
      carryOver: z.number(),
    }),
  }),
  diff: z.object({ previousSprintName: z.string().optional(), lines: z.string().array() }),
})
/**
 * addedAfterStart and carryOver occur twice: directly under sections they are lists of tickets,
 * under sections.metrics they are numbers. Take care which of the two a piece of code reads.
 */
export type SprintNarrative = z.output<typeof sprintNarrativeSchema>

/** One selected Jira space at a glance. */
export const spacePulseSchema = z.object({
  projectId: z.string(),
  key: z.string(),
  name: z.string(),
  completedLast7d: z.number(),
  completedPrev7d: z.number(),
  velocityTrend: trendSchema,
  stuckCount: z.number(),
  riskFlagCount: z.number(),
})
/**
 * The trend comes ready-made beside the two weekly counts, so a reader needn't work it out from
 * them.
 */
export type SpacePulse = z.output<typeof spacePulseSchema>

/**
 * The small functions build the input object from a plain argument: "42" becomes { ticketId: "42"
 * } for ticketTruth. That request also accepts null or undefined as its reply and turns both into
 * undefined, so callers have one empty value to test. The spreads come last, so a request in those
 * groups with the same key as one above would silently replace it: keep the keys distinct.
 */
export const insightRequests = {
  ticketTruth: request(
    'insights:ticketTruth',
    'getTicketTruth',
    ticketTruthInputSchema,
    ticketTruthSchema.nullish().transform(truth => truth ?? undefined),
    (ticketId: string) => ({ ticketId }),
  ),
  sprintNarrative: request(
    'insights:sprintNarrative',
    'getSprintNarrative',
    sprintNarrativeInputSchema,
    sprintNarrativeSchema,
    (sprintId: string) => ({ sprintId }),
  ),
  portfolioPulse: request('insights:portfolioPulse', 'getPortfolioPulse', noInput, spacePulseSchema.array()),
  ...radarRequests,
  ...sprintSummaryRequests,
  ...teamActivityRequests,
}
