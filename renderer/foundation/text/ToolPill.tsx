import { Wrench } from 'lucide-react'

/** A tool of the assistant, named in a text. */
export function ToolPill({ name }: { name: string }) {
  return (
    <span className="agent-tool-pill" data-tooltip={name}>
      <Wrench size={11} strokeWidth={2.25} />
      {normalizeToolName(name)}
    </span>
  )
}

function normalizeToolName(name: string): string {
  return name.replaceAll('_', ' ')
}
