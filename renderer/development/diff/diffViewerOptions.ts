import { themeCatalog } from '../../../shared/workspaces/themes'

export function themeModeForApp(themeId: string): 'light' | 'dark' {
  return themeCatalog.find(({ id }) => id === themeId)?.mode ?? 'dark'
}

/** Heights that the viewer reckons with before it has drawn anything. */
const METRICS = { lineHeight: 18, diffHeaderHeight: 36, hunkSeparatorHeight: 32 }

/**
 * For the shadow roots, where the page's styles don't reach: heads as low as the page's own, and no word so faint
 * that it can't be read on a coloured line.
 */
const STYLE = `
  [data-diffs-header=default] {
    min-height: calc(${METRICS.diffHeaderHeight}px * var(--zoom));
    padding-inline: calc(16px * var(--zoom));
    border-block: 1px solid var(--border);
    font-size: var(--diffs-font-size);
  }
  [data-diffs-header=default] svg { width: 1.33em; height: 1.33em }
  [data-separator=line-info-basic] { height: calc(${METRICS.hunkSeparatorHeight}px * var(--zoom)) }
  [data-title], [data-prev-name] { font-family: var(--diffs-font-family) }
  [data-title] { color: var(--text) }
  [data-line] span {
    color: light-dark(
      oklch(from var(--diffs-token-light, var(--diffs-light)) min(l, 0.54) c h),
      oklch(from var(--diffs-token-dark, var(--diffs-dark)) max(l, 0.67) c h)
    );
  }
`

export function diffViewerOptions(themeId: string, zoom: number) {
  const metrics = Object.entries(METRICS).map(([name, height]) => [name, height * zoom])
  return {
    // Both of the viewer's own themes; the mode picks one, without colouring anything anew.
    theme: { light: 'pierre-light', dark: 'pierre-dark' },
    themeType: themeModeForApp(themeId),
    diffStyle: 'unified',
    diffIndicators: 'bars',
    overflow: 'wrap',
    lineDiffType: 'word',
    hunkSeparators: 'line-info-basic',
    stickyHeaders: true,
    layout: { paddingTop: 0, paddingBottom: 0, gap: 0 },
    itemMetrics: Object.fromEntries(metrics),
    unsafeCSS: STYLE,
  } as const
}
