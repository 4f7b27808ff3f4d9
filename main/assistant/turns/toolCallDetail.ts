import { shortenText } from '../../../shared/text/shortenText'

const LONGEST_DETAIL = 60

/** What a running tool is busy with: the first text among its arguments. */
export function toolCallDetail(rawArguments: string): string | undefined {
  let values: unknown[]
  try {
    values = Object.values(Object(JSON.parse(rawArguments)))
  } catch {
    return undefined
  }
  const detail = values.find(value => typeof value === 'string' && value !== '') as string | undefined
  return detail && shortenText(detail, LONGEST_DETAIL)
}
