import type { TeamBrief } from '../../shared/insights/teamActivity'
import { createOpenRouterChatCompletion } from '../gateway/chat'
import { findGatewayKey } from '../gateway/gatewayKey'
import { logMain, summarizeError } from '../log'
import { getChosenModelId } from '../store/workspaces/preferences'
import { cleanMarkdown } from './graphic/cleanMarkdown'

const TOKENS_PER_MEMBER = 200

const INSTRUCTIONS = `You write short standup briefs for a software team.
For every member write a heading line: "### " followed by the member's exact name. Below it write exactly two short lines: first what they did yesterday, then what blocks them or, if nothing does, what they should focus on today.
Use only the facts you are given. Keep ticket keys and merge request references exactly as they are written. Write no introduction.`

/**
 * Has a model write two lines about each member, and answers them by the `summaryKey` of the member's name. There are
 * none without a gateway, a selected model or an answer.
 */
export async function writeAgentSummaries(
  workspaceId: string,
  members: TeamBrief['members'],
): Promise<Map<string, string>> {
  const model = getChosenModelId(workspaceId)
  try {
    const apiKey = await findGatewayKey()
    if (!model || !apiKey) return new Map()
    const { message } = await createOpenRouterChatCompletion(apiKey, {
      model,
      messages: [
        { role: 'system', content: INSTRUCTIONS },
        { role: 'user', content: members.map(describeFacts).join('\n\n') },
      ],
      maxTokens: TOKENS_PER_MEMBER * (members.length + 1),
    })
    return parseBriefSummaries(typeof message.content === 'string' ? message.content : '')
  } catch (error) {
    logMain('warn', 'team.brief', 'Agent summary layer skipped', summarizeError(error))
    return new Map()
  }
}

function describeFacts({
  displayName,
  commitCount,
  ticketKeys,
  mergeRequests,
  blockers,
}: TeamBrief['members'][number]): string {
  return [
    `### ${displayName}`,
    `Commits yesterday: ${commitCount}`,
    `Tickets touched: ${ticketKeys.join(', ') || 'none'}`,
    `Merge requests: ${mergeRequests.map(({ iid, state }) => `!${iid} (${state})`).join(', ') || 'none'}`,
    `Blockers: ${blockers.join('; ') || 'none'}`,
  ].join('\n')
}

/**
 * Takes a model's answer apart: two lines for each member, by `summaryKey`. Models like to write them as a list, with
 * empty lines between them and with bold words.
 */
export function parseBriefSummaries(answer: string): Map<string, string> {
  const sections = answer.split(/^###\s/m).slice(1)
  return new Map(
    sections.flatMap(section => {
      const [heading = '', ...lines] = section.trimStart().split('\n')
      const key = summaryKey(heading)
      const summary = lines.map(withoutMarks).filter(hasWords).slice(0, 2).join('\n')
      return key && summary ? [[key, summary]] : []
    }),
  )
}

/** The same text for a member's name, such as "Ada Ek", and for what a model makes of it: "**Ada  Ek**:". */
export const summaryKey = (name: string) =>
  cleanMarkdown(name)
    .replace(/[\s:]+$/, '')
    .toLowerCase()

const hasWords = (line: string) => /[\p{L}\p{N}]/u.test(line)
const withoutMarks = (line: string) => cleanMarkdown(line.replace(/^\s*[-*•]\s+/, ''))
