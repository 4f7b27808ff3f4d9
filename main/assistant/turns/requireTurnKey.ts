import { requireGatewayKey } from '../../gateway/gatewayKey'
import { orCancelled } from './orCancelled'
import type { TurnOptions } from './TurnTalk'

/** The gateway's key for a turn. People may have to unlock their key store first, and may stop the turn instead. */
export function requireTurnKey({ signal }: TurnOptions = {}): Promise<string> {
  return orCancelled(requireGatewayKey('Connect OpenRouter before chatting with the assistant.'), signal)
}
