import { ProviderError } from '../http/errors'

/** An answer shorter than this says too little to be paid for. */
const FEWEST_TOKENS = 256

/** Asks for a shorter answer where the credits don't last for the first: the refusal says how long it may be. */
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
