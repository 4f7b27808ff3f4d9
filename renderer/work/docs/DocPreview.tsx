/*
 * Previews a Confluence page with its text, a link to the source and optional actions.
 * `DocPreview` decides which page is on view and remembers the last one to bridge loading, and
 * `ShownDocument` draws it.
 */
import { ExternalLink, Lightbulb, Sparkles } from 'lucide-react'
import { useRef, useState } from 'react'
import type { ConfluenceDocument } from '../../../shared/confluence/confluence'
import { Button } from '../../foundation/components/Button'
import { Heading } from '../../foundation/components/Heading'
import { Spinner } from '../../foundation/components/Spinner'
import { useFocusAfterSwitch } from '../../foundation/layers/useFocusAfterSwitch'
import { DocumentBodyPreview } from '../../model/DocumentBodyPreview'
import { formatDate } from '../../model/formatDate'

interface DocPreviewProps {
  selectedDocument?: ConfluenceDocument
  /** A page was chosen, and its text is still to come. */
  loading: boolean
  /**
   * Without a handler, its button isn't rendered; the same goes for `onBrainstorm`.
   */
  onAskAgent?: (document: ConfluenceDocument) => void
  onBrainstorm?: (document: ConfluenceDocument) => void
}

/** Shows the chosen page. While its text loads, the page before it stays. */
export function DocPreview({ selectedDocument, loading, ...actions }: DocPreviewProps) {
  const [last, setLast] = useState(selectedDocument)
  // Sets state during render, which React allows for a component's own state and answers by
  // rendering again at once. The comparison with `last` ends that loop. An absent page is not
  // stored, or there would be nothing to show while the next one loads.
  if (selectedDocument && selectedDocument !== last) setLast(selectedDocument)
  // When nothing is selected and nothing loads, the remembered page is not shown and the prompt to
  // select one appears.
  const shown = selectedDocument ?? (loading ? last : undefined)
  const preview = useRef<HTMLElement>(null)
  // The id stays the same while the old page bridges the loading, and changes once the new page
  // takes its place.
  useFocusAfterSwitch(preview, shown?.id ?? '')
  return (
    <article ref={preview} className="docs__preview">
      {loading && (
        <p className="docs__loading" role="status">
          <Spinner />
          Loading document preview.
        </p>
      )}
      {shown ? (
        <ShownDocument document={shown} {...actions} />
      ) : (
        <header className="panel__head">
          {!loading && <p className="muted">Select a page to preview.</p>}
        </header>
      )}
    </article>
  )
}

interface ShownDocumentProps extends Pick<DocPreviewProps, 'onAskAgent' | 'onBrainstorm'> {
  document: ConfluenceDocument
}

/**
 * Within this function `document` is the page and hides the browser's global of that name.
 */
function ShownDocument({ document, onAskAgent, onBrainstorm }: ShownDocumentProps) {
  const { id, title, spaceId, updatedAt, body, source } = document
  // The text element is keyed by page id, so React builds a new one for another page and it starts
  // scrolled to the top. A newer copy of the same page keeps the element and its scroll position.
  return (
    <>
      <header className="panel__head docs__head">
        <Heading line level={3} label="Preview" title={title} />
        <p className="docs__meta muted small push">
          {spaceId} · updated {formatDate(updatedAt)}
        </p>
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it */}
      <div key={id} className="docs__text qm-scroll selectable" tabIndex={0}>
        <DocumentBodyPreview body={body.body} />
      </div>
      <footer className="docs__actions">
        <a className="qm-btn cut" href={source.url} target="_blank" rel="noreferrer">
          <ExternalLink />
          <span className="cut">Open in Confluence</span>
        </a>
        {onAskAgent && (
          <Button className="cut" icon={Sparkles} onClick={() => onAskAgent(document)}>
            <span className="cut">Ask AI about this doc</span>
          </Button>
        )}
        {onBrainstorm && (
          <Button className="cut" icon={Lightbulb} data-once onClick={() => onBrainstorm(document)}>
            <span className="cut">Brainstorm from this</span>
          </Button>
        )}
      </footer>
    </>
  )
}
