/*
 * Shows one turn of the transcript: who spoke, how far the turn has come, an error if there is
 * one, and the words or a line in their place.
 */
import { Banner } from '../../foundation/components/Banner'
import { TranscriptText } from '../TranscriptText'
import { joinTexts, type LiveTranscriptSegment, segmentDisplayText } from './transcriptSegments'

interface TranscriptSegmentBlockProps {
  segment: LiveTranscriptSegment
  isCurrent: boolean
}

export function TranscriptSegmentBlock({ segment, isCurrent }: TranscriptSegmentBlockProps) {
  // `active` outranks `savedAt`: a saved turn that is taken up again reads "Live".
  const { displayName, takes, partial, active, savedAt, error } = segment
  // `undefined` removes the attribute, whereas `false` would be written out and still match
  // `[data-current]`, by which the panel finds the speaker.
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
          <TranscriptText text={joinTexts(takes)} partial={partial} />
        </p>
      ) : (
        // A segment that is neither spoken nor saved is still being transcribed, so it isn't known to be empty.
        (active || savedAt) && <p className="muted">{active ? 'Listening...' : 'No speech captured.'}</p>
      )}
    </article>
  )
}
