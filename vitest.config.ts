import react from '@vitejs/plugin-react'
import { playwright } from '@vitest/browser-playwright'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { findBrowser } from './platform/browser/findBrowser.ts'

const executablePath = findBrowser()?.path

/**
 * Finds what a page test mocks, which it names as seen from itself. Vitest takes the test's path from its address, in
 * which "Büro" reads "B%C3%BCro", and may put the project's folder in front of it a second time.
 */
const findMockedModules: Plugin = {
  name: 'find-mocked-modules',
  resolveId(mocked, importer = '') {
    const test = decodeURI(importer)
    if (test === importer) return
    return this.resolve(mocked, test.slice(test.lastIndexOf(this.environment.config.root)))
  },
}

/**
 * `*.test.ts` runs in Node, `*.test.tsx` in a real browser, and `test/app/` drives the built application. The
 * times are for a busy machine: wait with `expect.poll`, since `vi.waitFor` gives up after a second.
 */
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          environment: 'node',
          include: ['{shared,bridge,main,platform,renderer,test}/**/*.test.ts'],
          exclude: ['test/app/**'],
          setupFiles: ['test/support/ownDataFolder.ts', 'test/support/ownBrowser.ts'],
          testTimeout: 30_000,
          hookTimeout: 30_000,
          expect: { poll: { timeout: 15_000 } },
        },
      },
      {
        plugins: [react(), findMockedModules],
        // Found only while tests run, packages would be bundled then and the page reloaded under a test.
        optimizeDeps: { entries: ['renderer/**/*.tsx'] },
        test: {
          name: 'page',
          include: ['renderer/**/*.test.tsx'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              // As the application starts it.
              launchOptions: { executablePath, args: ['--autoplay-policy=no-user-gesture-required'] },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          name: 'app',
          environment: 'node',
          include: ['test/app/**/*.test.ts'],
          testTimeout: 120_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
          // Each starts a browser, and more at once only hold each other up.
          maxWorkers: 2,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
