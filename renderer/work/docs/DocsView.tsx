/*
 * Lists the pages of a Confluence space, searches them and shows the opened one beside the list.
 * The typed query is the only state held here: useDocSearch turns it and the props into the rows,
 * and a choice of row goes out through onSelectDoc, to come back as selectedDocId and, once
 * opened, selectedDocument. The list, the figures below it and the preview are replaced by one
 * hint while there is neither a listed page nor an opened one.
 */
import './docs.css'
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import {
  type ConfluenceDocument,
  type DocSearchResult,
  type DocSummary,
  LISTED_DOCS_OF_SPACE,
} from '../../../shared/confluence/confluence'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { SearchInput } from '../../foundation/components/SearchInput'
import { ViewSectionHeader } from '../../foundation/components/ViewSectionHeader'
import { oneTabStop } from '../../foundation/layers/oneTabStop'
import { countOf } from '../../model/countOf'
import { DocRow } from '../../model/DocRow'
import { DocPreview } from './DocPreview'
import { DocsHealth } from './DocsHealth'
import { useDocSearch } from './useDocSearch'

export interface DocsViewProps {
  /** The pages of the active space, the newest first. */
  docs: readonly DocSummary[]
  /** The documents that were opened, by their ids. */
  documentsById: Readonly<Record<string, ConfluenceDocument | undefined>>
  /**
   * Without it the figures say "All", and what the back end finds is kept whatever its space.
   */
  activeSpaceId?: string
  /**
   * May be set before the document is there, so it does not by itself mark a row as open.
   */
  selectedDocId?: string
  selectedDocument?: ConfluenceDocument
  docState: 'idle' | 'loading' | 'error'
  /**
   * Shown as a banner when docState is "error", otherwise in the quiet status line of the header.
   */
  docMessage?: string
  /**
   * Decides whether Refresh can be pressed and which hint an empty view gives. The search does not
   * depend on it.
   */
  jiraConnected: boolean
  onRefreshDocs: () => void
  /**
   * May reject: the page then shows just what it finds by itself.
   */
  onSearchDocs: (query: string) => Promise<DocSearchResult[]>
  onSelectDoc: (docId: string) => void
  onAskAgent?: (document: ConfluenceDocument) => void
  onBrainstorm?: (document: ConfluenceDocument) => void
}

export function DocsView(props: DocsViewProps) {
  const { docs, selectedDocument, docState, docMessage, jiraConnected, onSelectDoc } = props
  const [query, setQuery] = useState('')
  // The query comes after the spread props, and a blank one gives back the listed pages
  // unfiltered.
  const results = useDocSearch({ ...props, query })
  // While loading, the row of selectedDocId is marked before its document has come, and the
  // preview shows that it loads. If a document is already shown, it stays in the preview during a
  // refresh.
  const loading = docState === 'loading'
  // The first page of a workspace is selected without having been opened.
  const openDocId = selectedDocument || loading ? props.selectedDocId : undefined
  // A list as long as the limit may have been cut off there, so only a shorter one is taken as the
  // whole space. With 3 results, a whole list gives a title that begins with "3 of", while a cut
  // one just counts the 3.
  const areAllListed = docs.length < LISTED_DOCS_OF_SPACE
  const listedTitle = areAllListed
    ? countOf(docs.length, 'page')
    : `${docs.length.toLocaleString()} newest pages`
  // A search also finds pages that are too old to be listed, so what it finds isn't a part of the listed ones.
  const foundTitle = areAllListed
    ? `${results.length.toLocaleString()} of ${listedTitle}`
    : countOf(results.length, 'page')
  return (
    <section className="docs">
      <ViewSectionHeader
        label="Confluence"
        title={query.trim() ? foundTitle : listedTitle}
        actions={
          <>
            <p className="docs__message muted small cut" role="status">
              {docState !== 'error' && docMessage}
            </p>
            <SearchInput
              className="docs__search"
              placeholder="Search docs"
              value={query}
              onChange={setQuery}
            />
            <Button
              icon={RefreshCw}
              busy={loading}
              disabled={!jiraConnected || loading}
              onClick={props.onRefreshDocs}
            >
              Refresh
            </Button>
          </>
        }
      />
      {docMessage && docState === 'error' && <Banner tone="bad">{docMessage}</Banner>}
      {docs.length === 0 && !selectedDocument ? (
        <EmptyState title="No Confluence pages yet">
          {jiraConnected
            ? 'Refresh Confluence to load pages for the selected space.'
            : 'Connect Jira to reuse Atlassian credentials for Confluence.'}
        </EmptyState>
      ) : (
        <div className="docs__panes">
          <div className="docs__list">
            {results.length === 0 ? (
              <EmptyState title="No docs match that search" className="docs__results">
                Loaded document bodies are included after a page has been opened.
              </EmptyState>
            ) : (
              <ul className="docs__results qm-scroll" {...oneTabStop}>
                {results.map(({ doc, match }) => (
                  <DocRow
                    key={doc.id}
                    doc={doc}
                    reason={match === 'none' ? undefined : `Matched ${match}`}
                    selected={doc.id === openDocId}
                    tabIndex={-1}
                    onSelect={onSelectDoc}
                  />
                ))}
              </ul>
            )}
            <DocsHealth {...props} />
          </div>
          <DocPreview {...props} loading={loading && openDocId !== undefined && !selectedDocument} />
        </div>
      )}
    </section>
  )
}
