import { useState } from 'react'

interface TranscriptTextProps {
  text: string
  /** The newest words, which may still change. */
  partial: string
}

/**
 * What was said, in a live region. Screen readers read out a whole text when its end changes, so whatever it grows by
 * is an element of its own. Words that may still change are read out once they are final.
 */
export function TranscriptText({ text, partial }: TranscriptTextProps) {
  /** The text as it was after each time that it grew. */
  const [stages, setStages] = useState([text])
  if (stages.at(-1) !== text)
    setStages([...stages.filter(stage => stage !== text && text.startsWith(stage)), text])
  return (
    <>
      {stages.map((stage, index) => (
        // Only the newest part is live. Otherwise all of them are read out, in any order, when a transcript is opened.
        <span key={stage.length} aria-atomic="true" aria-live={stage === text ? undefined : 'off'}>
          {stage.slice(stages[index - 1]?.length)}
        </span>
      ))}
      <span className="muted" aria-live="off">
        {` ${partial}`}
      </span>
    </>
  )
}
