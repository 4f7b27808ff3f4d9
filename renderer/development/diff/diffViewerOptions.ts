import { themeCatalog } from '../../../shared/workspaces/themes'

export function themeModeForApp(themeId: string): 'light' | 'dark' {
  return themeCatalog.find(({ id }) => id === themeId)?.mode ?? 'dark'
}

/** The heights by which the viewer lays out what it hasn't drawn yet. */
const METRICS = { lineHeight: 18, diffHeaderHeight: 36, hunkSeparatorHeight: 32 }

/**
 * For the viewer's shadow roots, where the page's styles don't reach. The heads of files are as low as the page's own,
 * no word is so faint that it can't be read on the coloured ground of a changed line, and people who don't see that
 * ground are told "added" or "removed". CSS can work out a colour from only one other, so `--reach` carries two
 * lightnesses: the one that is needed, and in place of its chroma that of the word itself.
 */
const STYLE = `
  [data-diffs-header=default] {
    min-height: calc(${METRICS.diffHeaderHeight}px * var(--zoom));
    padding-inline: calc(16px * var(--zoom)) calc(16px * var(--zoom) - var(--scrollbar-width));
    border-block: 1px solid var(--border);
    font-size: var(--diffs-font-size);
  }
  [data-diffs-header=default] svg { width: 1.33em; height: 1.33em }
  [data-separator=line-info-basic] { height: calc(${METRICS.hunkSeparatorHeight}px * var(--zoom)) }
  [data-separator-content] { padding-inline: calc(16px * var(--zoom)) }
  [data-title], [data-prev-name] { font-family: var(--diffs-font-family) }
  [data-title] { color: var(--text) }
  [data-line], [data-line] span {
    --own: light-dark(
      var(--diffs-token-light, var(--diffs-light)),
      var(--diffs-token-dark, var(--diffs-dark))
    );
    --reach: color-mix(
      in oklch,
      oklch(from var(--text-on-changed) l none 0),
      oklch(from var(--own) none l 0)
    );
    color: color-mix(
      in oklch,
      oklch(from var(--own) none c h),
      light-dark(
        oklch(from var(--reach) min(l, c) none none),
        oklch(from var(--reach) max(l, c) none none)
      )
    );
  }
  [data-line]:is([data-line-type=change-deletion], [data-line-type=change-addition])::before {
    position: absolute;
    width: 1px;
    height: 1px;
    overflow: hidden;
    clip-path: inset(50%);
    content: "added: ";
  }
  [data-line][data-line-type=change-deletion]::before { content: "removed: " }
  @media (forced-colors: active) { :host { color-scheme: light dark } }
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
