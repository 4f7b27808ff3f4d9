import { ProviderError } from '../http/errors'

/** An answer shorter than this says too little to be paid for. */
const FEWEST_TOKENS = 256

/** Credits that don't last for the answer asked for may last for a shorter one: the refusal names how long. */
export async function withinCredits<Answer>(
  maxTokens: number | undefined,
  ask: (maxTokens: number | undefined) => Promise<Answer>,
  mayRepeat: () => boolean = () => true,
): Promise<Answer> {
  try {
    return await ask(maxTokens)
  } catch (error) {
    const affordable = affordableTokens(error)
    if (affordable < FEWEST_TOKENS || !mayRepeat()) throw error
    return ask(affordable)
  }
}

function affordableTokens(error: unknown): number {
  if (!(error instanceof ProviderError && error.status === 402)) return 0
  const [, tokens = ''] = /can only afford ([\d,]+)/i.exec(error.message) ?? []
  return Number(tokens.replaceAll(',', ''))
}
