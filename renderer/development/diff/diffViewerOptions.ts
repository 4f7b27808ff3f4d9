import { themeCatalog } from '../../../shared/workspaces/themes'

export function themeModeForApp(themeId: string): 'light' | 'dark' {
  return themeCatalog.find(({ id }) => id === themeId)?.mode ?? 'dark'
}

/** The height of a file's head, which the viewer reckons with before it has drawn one. */
const HEAD_HEIGHT = 36

/**
 * For the shadow roots, where the page's styles don't reach: heads as low as the page's own, and no word so faint
 * that it can't be read on a coloured line.
 */
const STYLE = `
  [data-diffs-header=default] {
    min-height: ${HEAD_HEIGHT}px;
    border-block: 1px solid var(--border);
    font-size: 12px;
  }
  [data-title], [data-prev-name] { font-family: var(--diffs-font-family) }
  [data-title] { color: var(--text) }
  [data-line] span {
    color: light-dark(
      oklch(from var(--diffs-token-light, var(--diffs-light)) min(l, 0.54) c h),
      oklch(from var(--diffs-token-dark, var(--diffs-dark)) max(l, 0.67) c h)
    );
  }
`

export function diffViewerOptions(themeId: string) {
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
    itemMetrics: { lineHeight: 18, diffHeaderHeight: HEAD_HEIGHT },
    unsafeCSS: STYLE,
  } as const
}
