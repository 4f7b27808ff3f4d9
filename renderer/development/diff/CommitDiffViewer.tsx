import './commitDiffViewer.css'
import {
  type CodeViewDiffItem,
  DEFAULT_THEMES,
  getFiletypeFromFileName,
  preloadHighlighter,
  processFile,
} from '@pierre/diffs'
import { CodeView, WorkerPoolContext } from '@pierre/diffs/react'
import { useEffect, useLayoutEffect, useMemo, useState } from 'react'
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
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const zoom = useZoomAround(scroller)
  const options = useMemo(() => diffViewerOptions(themeId, zoom), [themeId, zoom])
  useEffect(() => {
    // The languages are loaded before their files are scrolled to. Otherwise a file would first be shown grey, and get
    // its colours under the reader's eyes.
    const langs = [...new Set(items.map(({ fileDiff }) => getFiletypeFromFileName(fileDiff.name)))]
    preloadHighlighter({ themes: Object.values(DEFAULT_THEMES), langs }).catch(() => {})
  }, [items])
  useEffect(() => {
    // The keyboard can scroll only what it can reach.
    if (scroller) scroller.tabIndex = 0
  }, [scroller])
  const omitted = useMemo(() => describeOmittedFiles(files), [files])
  if (items.length === 0) return <EmptyState>{omitted || 'No diff loaded for this commit.'}</EmptyState>
  return (
    <>
      {omitted && <p className="commit-diff__omitted muted small cut">{omitted}</p>}
      <WorkerPoolContext value={diffWorkers}>
        <CodeView
          containerRef={setScroller}
          className="commit-diff-viewer qm-scroll selectable"
          items={items}
          options={options}
        />
      </WorkerPoolContext>
    </>
  )
}

/** By how much the page around an element is zoomed. */
function useZoomAround(scroller: HTMLElement | null): number {
  const [zoom, setZoom] = useState(1)
  useLayoutEffect(() => {
    if (!scroller) return
    const read = () => setZoom(scroller.parentElement?.currentCSSZoom ?? 1)
    read()
    window.addEventListener('resize', read)
    return () => window.removeEventListener('resize', read)
  }, [scroller])
  return zoom
}

/** How many lists of files were read, to tell the files of one from those of another. */
let listsRead = 0

function readDiffItems(files: readonly CommitDiffFile[]): CodeViewDiffItem[] {
  listsRead += 1
  return commitDiffFilesToPatches(files).flatMap(({ key, patch }, index) => {
    // By this key the viewer finds the colours of a file that is scrolled to again.
    const fileDiff = processFile(patch, { isGitDiff: true, cacheKey: `${listsRead} ${index}` })
    return fileDiff ? { id: `${index} ${key}`, type: 'diff', fileDiff } : []
  })
}
