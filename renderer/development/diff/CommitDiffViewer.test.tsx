/*
 * Draws the real viewer and checks its computed styles: the contrast of changed words in each
 * theme of the catalog, and the hidden words that tell removed lines from added ones. A second
 * test covers a commit without any textual lines.
 */
import '../../foundation/look/index.css'
import { expect, test } from 'vitest'
import { themeCatalog } from '../../../shared/workspaces/themes'
import { contrast, groundOf, readColour } from '../../foundation/look/contrast'
import { draw, host } from '../../foundation/testing/draw'
import { CommitDiffViewer } from './CommitDiffViewer'

/**
 * One removed, one added and one unchanged line. The changed words include a keyword, a name, a
 * number, a string and a comment, which a highlighter colours differently.
 */
const diff = `@@ -1,2 +1,2 @@
-const retries = 5 // "often", if (slow) return null
+let attempts = 3 // "seldom", while (quick) throw Error
 }`

test('a changed line says what happened to it, and its changed words can be read in every theme', async () => {
  const files = [{ oldPath: 'retry.ts', newPath: 'retry.ts', diff }]
  // The viewer draws into a shadow root, which queries on the document don't enter. Before that
  // root exists the list is empty, so this can be polled.
  const find = (selector: string) => [
    ...(host.querySelector('diffs-container')?.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? []),
  ]
  const short: string[] = []
  for (const { id } of themeCatalog) {
    document.documentElement.dataset.theme = id
    draw(
      <div style={{ display: 'flex', height: 400, background: 'var(--surface-canvas)' }}>
        <CommitDiffViewer files={files} themeId={id} />
      </div>,
    )
    await expect.poll(() => find('[data-diff-span] > span').length).toBeGreaterThan(5)
    for (const word of find('[data-diff-span] > span')) {
      const found = contrast(readColour(getComputedStyle(word).color), groundOf(word))
      // 4.5 is the contrast that WCAG AA asks of normal text. Misses are collected, so one run
      // names them all.
      if (found < 4.5) short.push(`${id}: “${word.textContent}” has ${found.toFixed(2)}`)
    }
  }
  expect(short).toEqual([])
  const told = find('[data-line]').map(line => getComputedStyle(line, '::before').content)
  expect(told).toEqual(['"removed: "', '"added: "', 'none'])
})

test('a commit that changed a picture alone says no more than that', async () => {
  const picture = { newPath: 'logo.png', diff: 'Binary files a/logo.png and b/logo.png differ\n' }
  draw(<CommitDiffViewer files={[picture]} themeId="void" />)
  await expect.poll(() => host.textContent).toBe('GitLab gives no lines of logo.png.')
})
