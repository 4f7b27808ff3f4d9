/*
 * Shows the Confluence pages of a workspace as a list, with a preview of the opened page beside
 * it. Everything comes in through props: a click on a row only reports the id, and the preview
 * changes when the parent hands in the document. While that is under way, the state 'loading'
 * keeps the clicked row marked and puts a waiting text in the preview.
 */
import { RefreshCw } from 'lucide-react'
import type {
  ConfluenceDocument,
  DocRelevanceResult,
  DocSummary,
} from '../../../shared/confluence/confluence'
import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { DocRow } from '../../model/DocRow'
import { DocumentBodyPreview } from '../../model/DocumentBodyPreview'

export interface LinkedDocsProps {
  jiraConnected: boolean
  /**
   * Decides only whether the list or the empty message is drawn. The rows come from
   * rankedLinkedDocs, so the two have to be filled together.
   */
  docs: readonly DocSummary[]
  /**
   * Drawn in the order given, without sorting here. A score above 0 marks the row as relevant,
   * while a score of 0 leaves it unmarked but still listed.
   */
  rankedLinkedDocs: readonly DocRelevanceResult[]
  selectedDocId?: string
  selectedDocument?: ConfluenceDocument
  docState: 'idle' | 'loading' | 'error'
  /**
   * Shown whenever it isn't empty: in the tone 'bad' if docState is 'error', and otherwise as
   * plain information.
   */
  docMessage?: string
  /**
   * Returns no promise, so a failure can't be caught here as it is for the Jira spaces. It has to
   * come back through docState and docMessage.
   */
  onRefreshDocs: () => void
  onSelectDoc: (docId: string) => void
}

export function LinkedDocs({
  jiraConnected,
  docs,
  rankedLinkedDocs,
  selectedDocId,
  selectedDocument,
  docState,
  docMessage,
  onRefreshDocs,
  onSelectDoc,
}: LinkedDocsProps) {
  // One state serves both the refresh button and the preview, so the button is busy and disabled
  // during any loading that docState tells of.
  const loading = docState === 'loading'
  // The first page of a workspace is selected without having been opened.
  const openDocId = selectedDocument || loading ? selectedDocId : undefined
  return (
    <section className="settings-block">
      <div className="settings-block__head">
        <Heading level={4} label="Confluence" title="Linked docs" />
        <IconButton
          icon={RefreshCw}
          label="Refresh Confluence docs"
          busy={loading}
          disabled={!jiraConnected || loading}
          onClick={onRefreshDocs}
        />
      </div>
      {docMessage && (
        <Banner tone={docState === 'error' ? 'bad' : 'info'} boxed>
          {docMessage}
        </Banner>
      )}
      {docs.length === 0 ? (
        <EmptyState className="settings-empty">
          {jiraConnected
            ? 'Refresh docs to load Confluence pages.'
            : 'Connect Jira to reuse Atlassian credentials for Confluence.'}
        </EmptyState>
      ) : (
        <div className="linked-docs">
          <ul className="linked-docs__list qm-scroll">
            {rankedLinkedDocs.map(({ doc, score }) => (
              <DocRow
                key={doc.id}
                doc={doc}
                reason={score > 0 ? 'relevant' : undefined}
                selected={doc.id === openDocId}
                onSelect={onSelectDoc}
              />
            ))}
          </ul>
          <article className="linked-docs__preview qm-scroll">
            {selectedDocument ? (
              <>
                <header>
                  <Heading level={4} label="Preview" title={selectedDocument.title} />
                  <a href={selectedDocument.source.url} target="_blank" rel="noreferrer">
                    Open in Confluence
                  </a>
                </header>
                <DocumentBodyPreview body={selectedDocument.body.body} />
              </>
            ) : (
              <p className="muted">{loading ? 'Loading document preview.' : 'Select a page to preview.'}</p>
            )}
          </article>
        </div>
      )}
    </section>
  )
}
