import { join } from 'node:path'
import { build } from 'vite'
import { hashOfSources, noteBuild, root } from './setup.mjs'

const builtFrom = hashOfSources()
const shared = { root, configFile: false, logLevel: 'warn' }
const outDir = join(root, 'build')

await Promise.all([
  build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' }),
  build({
    ...shared,
    publicDir: false,
    build: {
      ssr: 'main/index.ts',
      outDir,
      emptyOutDir: false,
      target: 'node20',
      rolldownOptions: { output: { entryFileNames: 'main.js', codeSplitting: false } },
    },
  }),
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
noteBuild(builtFrom)
