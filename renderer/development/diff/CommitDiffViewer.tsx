import './commitDiffViewer.css'
import {
  type CodeViewDiffItem,
  DEFAULT_THEMES,
  getFiletypeFromFileName,
  preloadHighlighter,
  processFile,
} from '@pierre/diffs'
import { CodeView, WorkerPoolContext } from '@pierre/diffs/react'
import { useEffect, useMemo } from 'react'
import type { CommitDiffFile } from '../../../shared/gitlab/gitlabCommits'
import { EmptyState } from '../../foundation/components/EmptyState'
import { commitDiffFilesToPatches, describeOmittedFiles } from './commitDiffPatches'
import { diffViewerOptions } from './diffViewerOptions'
import { diffWorkers } from './diffWorkers'

interface CommitDiffViewerProps {
  /** Keeps its identity while the commit does: a new list is read and laid out anew. */
  files: readonly CommitDiffFile[]
  themeId: string
}

/** All files of a commit in one scroller, of which only what is in sight is laid out. */
export function CommitDiffViewer({ files, themeId }: CommitDiffViewerProps) {
  const items = useMemo(() => readDiffItems(files), [files])
  const options = useMemo(() => diffViewerOptions(themeId), [themeId])
  useEffect(() => {
    // Before their files are scrolled to, so that none turns from grey to coloured under the reader's eyes.
    const langs = [...new Set(items.map(({ fileDiff }) => getFiletypeFromFileName(fileDiff.name)))]
    preloadHighlighter({ themes: Object.values(DEFAULT_THEMES), langs }).catch(() => {})
  }, [items])
  const omitted = useMemo(() => describeOmittedFiles(files), [files])
  return (
    <>
      {omitted && <p className="commit-diff__omitted muted small cut">{omitted}</p>}
      {items.length === 0 ? (
        <EmptyState>No diff loaded for this commit.</EmptyState>
      ) : (
        <WorkerPoolContext value={diffWorkers}>
          <CodeView
            containerRef={scrollByKeyboard}
            className="commit-diff-viewer qm-scroll selectable"
            items={items}
            options={options}
          />
        </WorkerPoolContext>
      )}
    </>
  )
}

function scrollByKeyboard(scroller: HTMLElement | null) {
  if (scroller) scroller.tabIndex = 0
}

let listsRead = 0

function readDiffItems(files: readonly CommitDiffFile[]): CodeViewDiffItem[] {
  listsRead += 1
  return commitDiffFilesToPatches(files).flatMap(({ key, patch }, index) => {
    // What was coloured once is known by its key when it is scrolled to again.
    const fileDiff = processFile(patch, { isGitDiff: true, cacheKey: `${listsRead} ${index}` })
    return fileDiff ? { id: `${index} ${key}`, type: 'diff', fileDiff } : []
  })
}
