import { vi } from 'vitest'
import { registerIpcHandlers } from '../../main/shell/requests/registerIpcHandlers'
import { testWindow } from '../../main/shell/testing'
import { answer } from '../../platform/window/channels'

/** The page's way to the back end, without a page. A test file can open it only once. */
export async function openBridge(): Promise<typeof window.quartzMill> {
  const page: Partial<typeof window> = {}
  vi.stubGlobal('window', page)
  vi.stubGlobal('shell', {
    async invoke(channel: string, input: unknown) {
      const { text, items } = await answer(
        { kind: 'request', id: 1, channel, input, unset: [] },
        testWindow(),
      )
      return items ? JSON.parse(JSON.stringify(items)) : JSON.parse(text).reply
    },
    on: () => () => {},
  })
  await import('../../bridge')
  registerIpcHandlers()
  return page.quartzMill!
}
