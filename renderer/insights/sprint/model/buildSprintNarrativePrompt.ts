/*
 * Writes the prompt that asks a model for a sprint narrative: the task, the rules, then the facts
 * as plain lists. The text is built as blocks of lines, which are joined only at the end. A
 * running sprint gets extra lines, so that unfinished work and lower figures aren't read as
 * failure.
 */
import { DAY_MS } from '../../../../shared/dayMs'
import type { SprintNarrative } from '../../../../shared/insights/insights'

/**
 * Commits beyond the fourth are dropped without a hint in the text.
 */
const MOST_SHAS = 4

const RULES = `Structure the answer with exactly these markdown sections: "## Summary", "## Shipped", "## Slipped & scope creep", "## At risk" and "## Load".
Tell only what the data below says. Invent no tickets, numbers or code references.
Keep every ticket key (like QM-12), commit SHA and merge request reference (like !42) from the data in your prose: they become links.
Name problems plainly. Leadership reads this report.`

type Sections = SprintNarrative['sections']

/**
 * `now` is a parameter so that a fixed time gives a fixed text; it matters only while the sprint
 * is active.
 */
export function buildSprintNarrativePrompt({ sections, diff }: SprintNarrative, now = Date.now()): string {
  const { sprint, metrics, shipped, addedAfterStart, carryOver, atRisk, load } = sections
  const goal = sprint.goal ? ` (goal: ${sprint.goal})` : ''
  const isRunning = sprint.state === 'active'
  // Each inner array is one block. Its lines are joined by a line break and the blocks by a blank
  // line, so an optional line has to be spread in: an empty string would leave a gap.
  const blocks = [
    [`Write the sprint narrative for the sprint "${sprint.name}"${goal}.`],
    [RULES],
    ['### Data'],
    [
      `Totals: ${metrics.completed}/${metrics.total} tickets completed; ${metrics.addedAfterStart} added after sprint start; ${metrics.carryOver} carrying over.`,
      ...(isRunning ? [describeRunning(sprint, now)] : []),
    ],
    ['Shipped:', ...listed(shipped.map(describeShipped), '(nothing completed yet)')],
    [
      'Added after sprint start (scope creep):',
      ...listed(
        addedAfterStart.map(
          ({ key, title, createdAt }) => `${key} ${title} (created ${createdAt.slice(0, 10)})`,
        ),
      ),
    ],
    [
      'Carrying over (not done):',
      ...listed(carryOver.map(({ key, title, status }) => `${key} ${title} [${status}]`)),
    ],
    [
      'At risk (no status movement):',
      ...listed(
        atRisk.map(({ key, title, status, dwellDays }) => `${key} ${title} — ${status} for ${dwellDays}d`),
      ),
    ],
    [
      'Load per person:',
      ...load.map(
        ({ name, ticketsCompleted, ticketsTotal, commits }) =>
          `- ${name}: ${ticketsCompleted}/${ticketsTotal} tickets done, ${commits} commits`,
      ),
    ],
  ]
  // Without differences the whole block is left out, instead of showing "(none)", so the model
  // isn't told to work in comparisons that don't exist.
  if (diff.lines.length > 0)
    blocks.push([
      `Versus previous sprint (${diff.previousSprintName ?? 'previous'}):`,
      ...listed(diff.lines),
      'Work these comparisons into the Summary section.',
      ...(isRunning
        ? ['The previous sprint is whole and this one is not: lower figures do not make it slower.']
        : []),
    ])
  return blocks.map(lines => lines.join('\n')).join('\n\n')
}

function describeRunning({ startsAt, endsAt }: Sections['sprint'], now: number): string {
  // Gives fractions of a day; the callers below round them in different ways.
  const daysSince = (time: string, until: number) => (until - Date.parse(time)) / DAY_MS
  // Rounded down plus one, so that the first 24 hours are day 1: 5.125 days after the start is day
  // 6. Nothing caps it, so an active sprint past its end can be on day 16 of 14.
  const day = startsAt && `, on day ${Math.floor(daysSince(startsAt, now)) + 1}`
  // Rounded to the nearest day, since a sprint may end at a slightly different hour than it began:
  // 13.96 days count as 14. Needs both dates; a missing one just drops this part.
  const length = startsAt && endsAt && ` of ${Math.round(daysSince(startsAt, Date.parse(endsAt)))}`
  return `The sprint is still running${day ?? ''}${length ?? ''}. Unfinished work is not carried over yet: it may still get done.`
}

/**
 * An empty list still gets one line, which tells the model that there is nothing rather than
 * leaving a bare heading.
 */
function listed(items: string[], none = '(none)'): string[] {
  return (items.length > 0 ? items : [none]).map(item => `- ${item}`)
}

function describeShipped({ key, title, assignee, commitShas, mergeRequests }: Sections['shipped'][number]) {
  // A missing kind of evidence becomes `false` and is filtered out, so that no stray "; " is left.
  // If both are missing, the joined text is empty and "no linked code" takes its place.
  const evidence = [
    commitShas.length > 0 && `commits ${commitShas.slice(0, MOST_SHAS).join(', ')}`,
    mergeRequests.length > 0 &&
      `MRs ${mergeRequests.map(({ iid, state }) => `!${iid} (${state})`).join(', ')}`,
  ].filter(Boolean)
  const by = assignee ? ` — ${assignee}` : ''
  return `${key} ${title}${by} [${evidence.join('; ') || 'no linked code'}]`
}
