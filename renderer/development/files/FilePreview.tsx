/*
 * Shows the file chosen in a repository: its path in the head, and below it the text or a message
 * that there is none to read. It keeps no state of its own; everything comes from the files
 * object. Failure, loading and content are each decided separately, so a banner can stand above a
 * file that is still there.
 */
import { SHOWN_FILE_CHARACTERS } from '../../../shared/gitlab/gitlabRepositories'
import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { joinClassNames } from '../../foundation/joinClassNames'
import type { RepositoryFiles } from './FolderList'

export function FilePreview({ files }: { files: RepositoryFiles }) {
  const { file, fileState, fileFailure, chosenPath } = files
  // A NUL character marks the content as something other than text. Empty content doesn't count as
  // text either, and gets its own message below.
  const isText = file && file.content !== '' && !file.content.includes('\0')
  // The length given with the file goes before that of the content at hand, so the note can state
  // a total larger than what content holds.
  const length = file?.length ?? file?.content.length ?? 0
  return (
    <div className="development-pane">
      <header className="panel__head development-head">
        {file ? (
          <p className="key cut selectable">{file.path}</p>
        ) : (
          <p className={joinClassNames('muted', !chosenPath && 'development-unchosen')}>
            Select a file to read it.
          </p>
        )}
        {isText && length > SHOWN_FILE_CHARACTERS && (
          <p className="development-head__note push">
            First {SHOWN_FILE_CHARACTERS.toLocaleString()} of {length.toLocaleString()} characters
          </p>
        )}
      </header>
      {fileFailure && <Banner tone="bad">{fileFailure}</Banner>}
      {fileState === 'loading' && (
        <p className="files__loading" role="status">
          Loading file…
        </p>
      )}
      {file && !isText && (
        <EmptyState>{file.content ? 'This file holds no text.' : 'This file is empty.'}</EmptyState>
      )}
      {isText && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        <pre key={`${file.ref} ${file.path}`} className="files__preview qm-scroll selectable" tabIndex={0}>
          {file.content.slice(0, SHOWN_FILE_CHARACTERS)}
        </pre>
      )}
    </div>
  )
}
