/*
 * Describes the request that turns the Markdown summary of a sprint into a graphic and answers
 * with the path of the resulting file.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { checked, request } from '../request'
import { themeSchema } from '../workspaces/preferences'

/**
 * Trimming comes before the length check, so outer spaces don't count towards the limits, and text
 * made of spaces alone is checked as empty.
 */
export const sprintSummaryGraphicInputSchema = z.object({
  sprintName: z.string().trim().check(characters(1, 200)),
  summaryMarkdown: z.string().trim().check(characters(1, 12_000)),
  layout: z.enum(['tall', 'wide']).default('tall'),
  themeId: themeSchema,
})
export type SprintSummaryGraphicInput = z.output<typeof sprintSummaryGraphicInputSchema>

export const sprintSummaryGraphicResultSchema = z.object({ filePath: z.string().min(1) })
export type SprintSummaryGraphicResult = z.output<typeof sprintSummaryGraphicResultSchema>

export const sprintSummaryRequests = {
  sprintSummaryExportGraphic: checked(
    request(
      'sprintSummary:exportGraphic',
      'exportSprintSummaryGraphic',
      sprintSummaryGraphicInputSchema,
      sprintSummaryGraphicResultSchema,
    ),
  ),
}
