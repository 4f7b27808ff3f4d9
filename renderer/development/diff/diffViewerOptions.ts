import { themeCatalog } from '../../../shared/themes'

export function themeModeForApp(themeId: string): 'light' | 'dark' {
  return themeCatalog.find(({ id }) => id === themeId)?.mode ?? 'dark'
}

/** The height of a file's head, which the viewer reckons with before it has drawn one. */
const HEAD_HEIGHT = 36

/** In the shadow root, where the page's styles don't reach: a head as low as the other heads of the page. */
const HEAD_STYLE = `
  [data-diffs-header=default] {
    min-height: ${HEAD_HEIGHT}px;
    border-block: 1px solid var(--border);
    font-size: 12px;
  }
  [data-title], [data-prev-name] { font-family: var(--diffs-font-family) }
  [data-title] { color: var(--text) }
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
    unsafeCSS: HEAD_STYLE,
  } as const
}
