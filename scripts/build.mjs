/*
 * Builds the browser side from vite.config.ts and bundles main.js, vectorWorker.js and bridge.js
 * into the build folder, side by side. Once the bundles are done, it stamps the folder with the
 * hash of the sources, which buildWhenChanged compares at the next start.
 */
import { join } from 'node:path'
import { build } from 'vite'
import { hashOfSources, noteBuild, root } from './setup.mjs'

/**
 * Hashed before bundling starts, so a file edited during the build leaves a stamp that no longer
 * matches, and the next start builds again.
 */
const builtFrom = hashOfSources()
const shared = { root, configFile: false, logLevel: 'warn' }
const outDir = join(root, 'build')

/**
 * Keeps emptyOutDir off because the builds share one folder at the same time: emptying it would
 * delete another build's output.
 */
const buildForNode = (entry, name) =>
  build({
    ...shared,
    publicDir: false,
    build: {
      ssr: entry,
      outDir,
      emptyOutDir: false,
      target: 'node20',
      rolldownOptions: { output: { entryFileNames: name, codeSplitting: false } },
    },
  })

await Promise.all([
  build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' }),
  buildForNode('main/index.ts', 'main.js'),
  // The program of a thread that main.js starts.
  buildForNode('main/store/assistant/vectorWorker.ts', 'vectorWorker.js'),
  build({
    ...shared,
    publicDir: false,
    build: {
      outDir,
      emptyOutDir: false,
      target: 'chrome147',
      lib: { entry: 'bridge/index.ts', formats: ['iife'], name: 'bridge', fileName: () => 'bridge.js' },
    },
  }),
])
// Reached only when every build has succeeded; a rejected one throws above and leaves the stamp as
// it was.
noteBuild(builtFrom)
