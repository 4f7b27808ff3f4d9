/*
 * Goes through up to three requests: read the ticket, propose the longer description, then report.
 * Which one is due follows from the tool calls since the latest question, so the checks have to
 * stay in this order. The criteria come from criteriaFor by the ticket's title.
 */
import type { ChatBody, Spoken } from '../../gateway/gateway'
import { criteriaFor } from './draftDescription'
import type { TicketDetails } from './findings'
import { assistantTalk, foundBy, keyOf, look, say, wasAsked } from './talk'

/** Adds to a description how one will know that the work is done, and leaves alone what people wrote. */
export function improveDescription(asked: ChatBody): Spoken | string | undefined {
  const talk = assistantTalk(asked)
  const wantsText = /\b(improve|rewrite|sharpen)\b|\bdescription\b/i
  if (!talk || !wantsText.test(talk.question)) return undefined
  const key = keyOf(talk)
  if (!key) return say('Which ticket do you mean? Name its key, or ask me beside the ticket.')
  if (!wasAsked(talk, 'get_ticket')) return look({ name: 'get_ticket', arguments: { ticketRef: key } })
  const [details] = foundBy<TicketDetails>(talk, 'get_ticket')
  if (!details) return say(`I can't find ${key} in what we are looking at.`)
  const { ticket } = details
  // Worked out again on each pass from the same title, so that the reply lists the very lines that
  // went into the proposal.
  const criteria = criteriaFor(ticket.title)
  if (!wasAsked(talk, 'propose_ticket_update'))
    return look({
      name: 'propose_ticket_update',
      arguments: {
        ticketRef: ticket.key,
        patchMarkdown: `${ticket.description.trim()}\n\n## How we know that it works\n\n${criteria.map(line => `- ${line}`).join('\n')}`,
        rationale: 'Says how one can tell that the work is done. What was there stays as it is.',
      },
    })
  // The call was made, so an empty list here means that it came back with an error, which foundBy
  // leaves out.
  if (!foundBy(talk, 'propose_ticket_update').length)
    return say(`I could not save a proposal for ${ticket.key}.`)
  return say(
    `I have proposed a new description for ${ticket.key}. It keeps every word that was there, and adds how we know that it works:`,
    '',
    ...criteria.map(line => `- ${line}`),
    '',
    "Nothing has changed in Jira yet: the proposal waits under Agent proposals on the dashboard, with the ticket's space selected.",
  )
}
