import { Wrench } from 'lucide-react'
import { normalizeToolName } from './normalizeToolName'

/** A tool of the assistant, named in a text. */
export function ToolPill({ name }: { name: string }) {
  return (
    <span className="agent-tool-pill" data-tooltip={name}>
      <Wrench size={11} strokeWidth={2.25} />
      {normalizeToolName(name)}
    </span>
  )
}
