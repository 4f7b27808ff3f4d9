/*
 * Measures a dialog in a viewport 720 pixels high, with the real styles loaded, as its content
 * grows from 40 to 400 to 1200 pixels.
 */
import '../look/index.css'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../testing/draw'
import { Banner } from './Banner'
import { Dialog } from './Dialog'

test('a dialog that grows uses the room above it before it scrolls, and squeezes no news', async () => {
  await page.viewport(1120, 720)
  const show = (height: number) =>
    draw(
      <Dialog title="Connect" onClose={() => {}}>
        <div className="qm-dialog__body qm-scroll">
          <Banner tone="bad" boxed>
            {'This workspace has not been synced yet. '.repeat(4)}
          </Banner>
          <div style={{ height }} />
        </div>
      </Dialog>,
    )
  const dialog = () => page.getByRole('dialog').element()
  const body = () => dialog().querySelector('.qm-dialog__body')!
  show(40)
  const { top } = dialog().getBoundingClientRect()
  show(400)
  // The top edge moves up, and the body still shows everything without scrolling.
  expect(dialog().getBoundingClientRect().top).toBeLessThan(top)
  expect(body().scrollHeight).toBe(body().clientHeight)
  show(1200)
  const banner = page.getByRole('alert').element()
  // Now the content can't fit. The body has to scroll while the banner keeps its full height, with
  // none of its text cut off.
  expect(banner.scrollHeight).toBe(banner.clientHeight)
  expect(dialog().getBoundingClientRect().bottom).toBeLessThan(720)
})
