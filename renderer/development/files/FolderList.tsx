/*
 * Shows one folder of a repository as a list of buttons, under a path that leads back up. All its
 * data and actions come in through `files`, the result of `useRepositoryFiles`. A click calls
 * `loadTree` for a folder or `openFile` for a file, and the answer returns as a changed `files`.
 * The component itself keeps only a ref to the list element, shared by the hook for the chosen row
 * and the focus effect.
 */
import { File, Folder } from 'lucide-react'
import { Fragment, useEffect, useRef } from 'react'
import { MOST_LISTED_ENTRIES } from '../../../shared/gitlab/gitlabRepositories'
import { Banner } from '../../foundation/components/Banner'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Heading } from '../../foundation/components/Heading'
import { joinClassNames } from '../../foundation/joinClassNames'
import { isFocusLost } from '../../foundation/layers/isFocusLost'
import { oneTabStop } from '../../foundation/layers/oneTabStop'
import { ListEnd } from '../ListEnd'
import { useChosenInSight } from '../useChosenInSight'
import type { useRepositoryFiles } from './useRepositoryFiles'

/**
 * Derived from the hook, so a field added to its result reaches the panes without a second
 * declaration.
 */
export type RepositoryFiles = ReturnType<typeof useRepositoryFiles>

export function FolderList({ files }: { files: RepositoryFiles }) {
  // The default gives a new array with each render while nothing is loaded, so the effect below
  // depends on `files.entries` instead.
  const { path, entries = [], treeState, treeFailure, chosenPath, loadTree, openFile } = files
  const list = useRef<HTMLDivElement>(null)

  useChosenInSight(list, chosenPath)
  // The row or button that loaded them has gone, and the keyboard goes on in the list.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each folder
  useEffect(() => {
    // Focus that still rests somewhere is left alone. The search is within the list, so the first
    // entry gets the focus, not a button of the path above; an empty folder has no button, and the
    // list element is the fallback.
    if (isFocusLost()) (list.current!.querySelector('button') ?? list.current!).focus()
  }, [files.entries])

  return (
    <div className="development-pane">
      <header className="panel__head development-head">
        <Heading line label="Code" title="Repository files" />
        {path ? (
          <FolderPath path={path} onOpen={loadTree} />
        ) : (
          <p className="development-head__note cut">Switch branches and preview files from GitLab.</p>
        )}
      </header>
      {treeFailure && <Banner tone="bad">{treeFailure}</Banner>}
      <div ref={list} className="files__list qm-scroll" {...oneTabStop}>
        {entries.map(entry => {
          const folder = entry.type === 'tree'
          // After a failed read, `chosenPath` goes back to the file still shown, and the mark on
          // the row goes back with it.
          const chosen = entry.path === chosenPath
          return (
            <button
              key={entry.path}
              type="button"
              tabIndex={-1}
              className={joinClassNames('qm-row files__entry', chosen && 'qm-row--selected')}
              aria-current={chosen || undefined}
              onClick={() => (folder ? loadTree(entry.path) : openFile(entry.path))}
            >
              {folder ? <Folder /> : <File />}
              <span className="cut">{entry.name}</span>
            </button>
          )
        })}
        <ListEnd count={entries.length} most={MOST_LISTED_ENTRIES} what="entries" />
        {entries.length === 0 && (
          <EmptyState>{treeState === 'loading' ? 'Loading tree…' : 'This repository is empty.'}</EmptyState>
        )}
      </div>
    </div>
  )
}

/** The path of the open folder. Each folder in it can be opened, so it leads back up. */
function FolderPath({ path, onOpen }: { path: string; onOpen: (path?: string) => void }) {
  const names = path.split('/')
  return (
    <nav className="files__path" aria-label="Folder">
      <button type="button" className="key" aria-label="Root folder" onClick={() => onOpen()}>
        ~
      </button>
      {names.map((name, index) => {
        // For `src/app/ui` the places are `src`, `src/app` and `src/app/ui`. The whole prefix
        // serves as the key, because names alone can repeat, as in `a/b/a`.
        const place = names.slice(0, index + 1).join('/')
        return (
          <Fragment key={place}>
            <span className="key">/</span>
            <button type="button" className="key cut" onClick={() => onOpen(place)}>
              {name}
            </button>
          </Fragment>
        )
      })}
    </nav>
  )
}
