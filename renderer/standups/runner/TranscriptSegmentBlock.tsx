import { Banner } from '../../foundation/components/Banner'
import { joinTexts, type LiveTranscriptSegment, segmentDisplayText } from './transcriptSegments'

interface TranscriptSegmentBlockProps {
  segment: LiveTranscriptSegment
  isCurrent: boolean
}

export function TranscriptSegmentBlock({ segment, isCurrent }: TranscriptSegmentBlockProps) {
  const { displayName, takes, partial, active, savedAt, error } = segment
  return (
    <article className="transcript-segment" data-current={isCurrent || undefined}>
      <header>
        <strong className="cut">{displayName}</strong>
        <span className="muted small">{active ? 'Live' : savedAt ? 'Saved' : !error && 'Queued'}</span>
      </header>
      {error && (
        <Banner tone="bad" boxed>
          {error}
        </Banner>
      )}
      {segmentDisplayText(segment) ? (
        <p className="selectable">
          {joinTexts(takes)} {/* Each guess would be read out, and then what was really said. */}
          <span className="muted" aria-live="off">
            {partial}
          </span>
        </p>
      ) : (
        // Before it is saved, nobody knows.
        (active || savedAt) && <p className="muted">{active ? 'Listening...' : 'No speech captured.'}</p>
      )}
    </article>
  )
}
