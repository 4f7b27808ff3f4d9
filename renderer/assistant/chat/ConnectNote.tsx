import { Plug, ShieldCheck } from 'lucide-react'
import { Button } from '../../foundation/components/Button'

/** Asks for a connection to OpenRouter, without which no question can be answered. */
export function ConnectNote({ onConnect }: { onConnect: () => void }) {
  return (
    <div className="agent-connect">
      <ShieldCheck />
      <p>
        Add an OpenRouter API key to enable chat. The key is stored encrypted in SQLite and never sent to the
        renderer.
      </p>
      <Button look="primary" icon={Plug} onClick={onConnect}>
        Connect OpenRouter
      </Button>
    </div>
  )
}
