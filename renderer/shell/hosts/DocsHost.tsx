/*
 * Shows the documents in scope and the selected one, and passes searches, selections and questions
 * about a document on to the actions.
 */
import { memo } from 'react'
import { DocsView } from '../../work/docs/DocsView'
import { activeConfluenceSpaceId, jiraConnected, scopedDocs, selectedDocument } from '../state/derive'
import type { ShellProps } from './ShellProps'

/**
 * The state changes for many reasons that don't concern documents; `memo` skips those draws as
 * long as the derived lists keep their identity.
 */
const Docs = memo(DocsView)

export function DocsHost({ state, actions }: ShellProps) {
  return (
    <Docs
      docs={scopedDocs(state)}
      documentsById={state.documentsById}
      activeSpaceId={activeConfluenceSpaceId(state)}
      selectedDocId={state.selectedDocId}
      selectedDocument={selectedDocument(state)}
      docState={state.docState}
      docMessage={state.docMessage}
      jiraConnected={jiraConnected(state)}
      onRefreshDocs={actions.refreshDocs}
      onSearchDocs={actions.searchConfluenceDocs}
      onSelectDoc={actions.selectDoc}
      onAskAgent={actions.handleAskAboutDoc}
      onBrainstorm={actions.handleBrainstormFromDoc}
    />
  )
}
